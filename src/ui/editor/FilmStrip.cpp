/*
 * Fills a horizontal list with the images open in the editor and makes the selected one active
 * after a short delay. When an edit starts, refresh rebuilds the items from the contexts of
 * EditManager and selects the active one. The arrow commands move the selection, and a click
 * starts the timer whose timeout calls activateSelected. Items and contexts are matched by key
 * there, since the two lists may differ for a while.
 */
#include "ui/editor/FilmStrip.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "ui/editor/FilmStripItem.h"

#include <algorithm>

namespace {
constexpr int minSide = 40;
/// Quick steps through the images only activate the last one.
constexpr int activateDelayMs = 40;
} // namespace

FilmStrip::FilmStrip(QWidget* parent)
    : BaseListView(ScrollDirection::Horizontal, parent) {
    setObjectName(QStringLiteral("FilmStrip"));
    spacing = {4, 4};
    itemSize = {80, 80};
    adaptiveItemSize = true;

    m_activateTimer.setSingleShot(true);
    m_activateTimer.setInterval(activateDelayMs);
    connect(&m_activateTimer, &QTimer::timeout, this, &FilmStrip::activateSelected);
    // Queued, so the items are replaced from the event loop and not in the middle of the
    // notification. With this as the context, a call still waiting is dropped when the strip is
    // destroyed.
    subscriptions += EditManager::instance().editStarted.subscribe(
        [this](int) { QMetaObject::invokeMethod(this, &FilmStrip::refresh, Qt::QueuedConnection); });
    CommandManager& commands = CommandManager::instance();
    commands.whenExecuted(ck::editor::tools::ArrowLeft, this, [this] { selectNeighbour(-1); });
    commands.whenExecuted(ck::editor::tools::ArrowRight, this, [this] { selectNeighbour(1); });
}

// Square items as high as the strip: a height of 117 gives 117 x 117, one of 20 gives 40 x 40.
QSize FilmStrip::computeItemSize() const {
    const int side = std::max(minSide, height());
    return {side, side};
}

void FilmStrip::refresh() {
    EditManager& manager = EditManager::instance();
    // With fewer than two images the strip keeps the items it has.
    if (!UIStateService::instance().isEditorWorkspace() || manager.contexts().size() < 2)
        return;
    std::vector<BaseListItem*> shown;
    // Those of the images that were open before would show how they were edited then.
    for (const EditContext& context : manager.contexts())
        shown.push_back(new FilmStripItem(context, itemSize));
    setItems(shown);
    // The items were added in the order of the contexts, so the active index counts for both.
    selectOnly(manager.activeIndex());
}

void FilmStrip::onItemClicked(int /*index*/) {
    // Starting a running timer begins its delay anew, so only the last of several quick clicks
    // gets through.
    m_activateTimer.start();
}

void FilmStrip::activateSelected() {
    EditManager& manager = EditManager::instance();
    const BaseListItem* const selected = selectedItem();
    if (!selected || !manager.hasActiveRenderer())
        return;
    // The strip may still show the images that were open before.
    const auto context = std::ranges::find(manager.contexts(), selected->key(), &FilmStripItem::keyOf);
    // For a key that isn't found this equals the number of contexts; the test for end() below
    // keeps it from being used.
    const auto index = static_cast<int>(context - manager.contexts().begin());
    if (context != manager.contexts().end() && index != manager.activeIndex())
        manager.switchToContext(index);
}
