/*
 * Shows the browser's images as a grid of tiles and turns keys and clicks into selections and
 * commands. The folder model owns the listing and the selection; this view keeps only the key of a
 * single selected image, to notice when it has to scroll. A state change leads to showListing,
 * which hands the keys to the base list and refreshes the tiles that exist, while changed tile
 * sizes or film assets have the tiles made anew.
 */
#include "ui/browser/BrowserImageList.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "presets/CoreAssetsManager.h"
#include "ui/browser/BrowserImagePreview.h"
#include "ui/browser/BrowserItem.h"
#include "ui/thumbnails/SeenThumbnails.h"

#include <functional>

namespace {
// Empty for no selection and for several, which the scrolling treats alike.
std::string onlyOneOf(const std::vector<std::string>& keys) {
    return keys.size() == 1 ? keys.front() : std::string();
}
} // namespace

BrowserImageList::BrowserImageList(QWidget* parent)
    : BaseListView(ScrollDirection::Vertical, parent) {
    setObjectName(QStringLiteral("BrowserImageList"));
    spacing = {4, 4};
    multiSelect = true;
    bindKeys();

    BrowserFoldersModel& model = browserFoldersModel();
    // Only a changed presentation needs new tiles. The listing itself is refreshed through the
    // state's subject.
    subscriptions += model.rescanRequested.subscribe([this](bool presentationChanged) {
        if (presentationChanged)
            makeTilesAnew();
    });
    subscriptions += model.itemChanged.subscribe([this](const std::string& key) { reloadItem(key); });
    subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState&) { showListing(); });
    subscriptions += CoreAssetsManager::instance().stateSubject.subscribe([this](const auto&) {
        // The films may look different now, or have other names.
        SeenThumbnails::instance().forgetFilmLooks();
        makeTilesAnew();
    });
    makeTilesAnew();
    showListing();
}

void BrowserImageList::bindKeys() {
    using namespace ck::browser;
    // While the model is still on its way to another folder, the commands do nothing, like the
    // mouse in showListing.
    const auto bind = [this](const char* command, std::function<void()> react) {
        CommandManager::instance().whenExecuted(command, this, [react = std::move(react)] {
            if (browserFoldersModel().isCurrent())
                react();
        });
    };
    bind(grid::ArrowLeft, [this] { selectNeighbour(-1); });
    bind(grid::ArrowRight, [this] { selectNeighbour(1); });
    // columns is read when the key is pressed, so the step follows the present width: with 5
    // columns, Up asks for the image 5 places back.
    bind(grid::ArrowUp, [this] { selectNeighbour(-columns); });
    bind(grid::ArrowDown, [this] { selectNeighbour(columns); });
    bind(grid::Key_Return, [this] {
        if (canNavigate())
            onItemDoubleClicked(selectedIndex());
    });
    bind(grid::PreviewImage, showFullscreenPreview);
}

void BrowserImageList::makeTilesAnew() {
    makeItemsAnew(uiState().browser.grid.showInfo ? QSize(200, 262) : QSize(200, 200));
}

void BrowserImageList::showListing() {
    const BrowserFoldersModel& model = browserFoldersModel();
    setKeys(model.visibleItems);
    // setKeys may leave entries without a tile, so null is skipped. Tiles that were there before
    // get their image again, as its data may have changed under the same key.
    for (BaseListItem* item : items)
        if (const ListedImage* const image = item ? model.findItem(item->key()) : nullptr)
            static_cast<BrowserItem*>(item)->setImage(*image);
    // Until the folder is there that the user has chosen, nobody can use the images of the one before.
    setAttribute(Qt::WA_TransparentForMouseEvents, !model.isCurrent());
    // The right side is compared after the exchange, so this sets the old key against the new one.
    // While the model isn't current the exchange is left out too, and the change is noticed later.
    if (model.isCurrent() && std::exchange(m_selectedKey, onlyOneOf(model.selection)) != m_selectedKey)
        scrollToSelected();
}

// A tile that is no longer needed is filled anew instead of building another.
BaseListItem* BrowserImageList::itemFor(const std::string& key, BaseListItem* unused) {
    auto* const item = unused ? static_cast<BrowserItem*>(unused) : new BrowserItem(itemSize, itemParent);
    if (const ListedImage* const image = browserFoldersModel().findItem(key))
        item->setImage(*image);
    return item;
}

void BrowserImageList::reloadItem(const std::string& key) {
    for (BaseListItem* item : items)
        if (item && (key.empty() ? item->isSelected() : item->key() == key))
            static_cast<BrowserItem*>(item)->reload();
}

bool BrowserImageList::isSelected(int index) const {
    return browserFoldersModel().isSelected(keys[static_cast<std::size_t>(index)]);
}

void BrowserImageList::setSelection(const std::vector<int>& indices) {
    std::vector<std::string> selected;
    for (const int index : indices)
        selected.push_back(keys[static_cast<std::size_t>(index)]);
    // Nothing moves below the user's mouse.
    m_selectedKey = onlyOneOf(selected);
    // m_selectedKey is set first, because the model's change may come back to showListing, which
    // then finds the same key and doesn't scroll.
    browserFoldersModel().setSelection(std::move(selected));
}

// The index isn't needed: the command gets none.
void BrowserImageList::onItemDoubleClicked(int) {
    CommandManager::instance().execute(ck::browser::grid::Edit);
}
