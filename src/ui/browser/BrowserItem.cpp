/*
 * Shows one listed image as a grid tile with picture, captions and rating stars. setImage starts a
 * load only when the file is another one or has changed, and onLoaded then writes the captions.
 * For a picture with saved edits it also feeds a second widget, made on first need, that renders
 * the edits. Both widgets sit in the same layout, and showLoadedOrRendered picks the visible one
 * by the previewEdits state and by whether a rendered picture exists. Finished renderings go back
 * to the loading widget, which is asked for one before the next rendering is scheduled.
 */
#include "ui/browser/BrowserItem.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "commands/MenuDefinitions.h"
#include "engine/EditManager.h"
#include "presets/CoreAssetsManager.h"
#include "ui/browser/ThumbnailCaptions.h"
#include "ui/kit/BaseListView.h"
#include "ui/kit/Controls.h"
#include "ui/thumbnails/ThumbnailRatingWidget.h"

#include <QContextMenuEvent>
#include <QDateTime>
#include <QHBoxLayout>
#include <QVBoxLayout>

namespace {
// Square tiles are filled to the edge. Otherwise the picture keeps 4 pixels free on each side, so
// a 200 pixel wide tile gives a side of 192.
DeferredImage::Config pictureConfig(int side) {
    const bool square = uiState().browser.grid.square;
    if (!square)
        side -= 8;
    return {.width = side, .height = side, .cropToFill = square, .cornerRadius = 7};
}

QString dateCaption(std::filesystem::file_time_type time) {
    // The smallest time stands for an unknown one and leaves the caption empty.
    if (time == std::filesystem::file_time_type::min())
        return {};
    // The file clock may count from another epoch than Qt does, so the time is converted to the
    // system clock before its milliseconds are counted.
    const auto sinceEpoch = std::chrono::file_clock::to_sys(time).time_since_epoch();
    const auto milliseconds = std::chrono::floor<std::chrono::milliseconds>(sinceEpoch).count();
    return QDateTime::fromMSecsSinceEpoch(milliseconds).toString(QStringLiteral("dd/MM/yyyy, hh:mm"));
}

// Without edits the caption stays empty. With edits, a film that is switched off and one without a
// caption both read as no film.
QString filmCaption(const EditSettings* edits) {
    if (!edits)
        return {};
    const auto& film = edits->state.film;
    const std::string name =
        film.enabled ? CoreAssetsManager::instance().filmProfileCaption(film.profile.id) : std::string();
    return name.empty() ? BrowserItem::tr("No film applied") : QString::fromStdString(name);
}
} // namespace

BrowserItem::BrowserItem(QSize size, QWidget* parent)
    : BaseListItem(size, parent)
    , m_loaded(new DeferredImage_Loaded(pictureConfig(size.width()), this))
    , m_captions(new ThumbnailCaptions(this))
    , m_rating(new ThumbnailRatingWidget(10, 2, this)) {
    setObjectName(QStringLiteral("BrowserItem"));

    auto* const pictureLayout = new QHBoxLayout(this);
    // The bottom margin takes the height beyond the width, so the picture's area is square: a tile
    // of 200x300 keeps 100 pixels for the captions and stars.
    pictureLayout->setContentsMargins(0, 0, 0, size.height() - size.width());
    pictureLayout->setAlignment(Qt::AlignCenter);
    pictureLayout->addWidget(m_loaded);

    // Only tiles that are taller than wide have room for captions. They end at width + 47, and the
    // stars begin one pixel below.
    const bool showInfo = size.height() > size.width();
    m_captions->setGeometry(8, size.width() + 4, size.width() - 16, 43);
    m_captions->setVisible(showInfo);
    m_rating->setGeometry({{8, size.width() + 48}, m_rating->sizeHint()});
    m_rating->setVisible(showInfo);

    connect(m_rating, &ThumbnailRatingWidget::ratingChanged, this, &BrowserItem::rate);
    connect(m_loaded, &DeferredImage::ready, this, &BrowserItem::onLoaded);
    subscriptions += UIStateService::instance().follow(
        [](const UIState& ui) { return ui.browser.previewEdits; }, [this](bool) { showLoadedOrRendered(); });
    BrowserFoldersModel& model = browserFoldersModel();
    // The cheap comparison of paths comes first, as ratings of other images arrive here too. The
    // lookup then goes by key and may find nothing if the image is no longer listed.
    subscriptions += model.ratingChanged.subscribe([this, &model](const std::string& path) {
        if (const ListedImage* const image = path == m_image.path ? model.findItem(key()) : nullptr) {
            setImage(*image);
            m_rating->setRating(image->rating); // the clicked stars show more when it wasn't saved
        }
    });
    EditManager& editor = EditManager::instance();
    subscriptions += editor.editFinalized.subscribe([this](const std::string& path) {
        // A RAW file gets a new preview first.
        if (path == m_image.path && !m_image.isRaw)
            reload();
    });
    subscriptions += editor.rawPreviewStored.subscribe([this](const std::string& path) {
        if (path == m_image.path)
            reload();
    });
}

void BrowserItem::setImage(const ListedImage& image) {
    // A new stamp under the same key counts as another file and loads the picture again. If just
    // the rating differs, the captions and stars are rewritten and the picture stays.
    const bool sameFile = image.key() == m_image.key() && image.stamp == m_image.stamp;
    if (sameFile && image.rating == m_image.rating)
        return;
    m_image = image;
    showCaptions();
    if (!sameFile)
        m_loaded->setFile({image.path, image.project_entry_id});
}

void BrowserItem::showCaptions() {
    m_captions->setFile(captionOf(m_image.path), dateCaption(m_image.changed));
    m_rating->setRating(m_image.rating);
}

// The rating is the index of its command. This tile's image goes along as the context item, and
// m_image keeps its old rating until the model reports the new one.
void BrowserItem::rate(int rating) {
    CommandArgs args;
    args.selection.contextItem = BrowserSelection::makeItem(key());
    CommandManager::instance().execute(ck::browser::grid::SetRating.at(static_cast<std::size_t>(rating)),
                                       args);
}

void BrowserItem::onLoaded() {
    browserFoldersModel().pictureLoaded.publish(key());
    const EditSettings* const edits = m_loaded->savedEdits();
    const auto [width, height] = m_loaded->fullSize();
    m_captions->setPicture(width > 0 ? QStringLiteral("%1x%2").arg(width).arg(height) : QString(),
                           filmCaption(edits));
    m_loaded->setCropped(edits && edits->crop.enabled);

    const cv::Mat source = m_loaded->currentMat();
    // The tile is reused, so a rendering of the image before must not outlive a picture that has
    // no edits or couldn't be loaded.
    if (source.empty() || !edits) {
        if (m_rendered)
            m_rendered->reset();
        return;
    }
    if (!m_rendered)
        makeRendered();
    m_rendered->setCropped(edits->crop.enabled);
    // A film look that is already known spares the rendering.
    if (const cv::Mat known = m_loaded->filmLook(); !known.empty())
        m_rendered->setRendered(known);
    else {
        // The rendering takes the size of the loaded picture, so swapping the two doesn't change
        // the size. Source and state are set before the rendering is scheduled.
        m_rendered->setFixedSize(m_loaded->size());
        m_rendered->setSource(source);
        m_rendered->setState(edits->state);
        m_rendered->scheduleRender();
    }
}

void BrowserItem::makeRendered() {
    m_rendered = new DeferredImage_Rendered(pictureConfig(width()), this);
    // It stays hidden until onRendered finds a picture in it.
    m_rendered->hide();
    layout()->addWidget(m_rendered);
    connect(m_rendered, &DeferredImage::ready, this, &BrowserItem::onRendered);
    // The new widget has missed earlier selection changes, so the current one is applied again.
    setSelected(isSelected());
}

void BrowserItem::onRendered() {
    if (const cv::Mat film = m_rendered->currentMat(); !film.empty())
        m_loaded->keepFilmLook(film);
    showLoadedOrRendered();
}

// The loaded picture is the fallback: it stays visible while a rendering is wanted but not yet
// there. Exactly one of the two is shown once both exist.
void BrowserItem::showLoadedOrRendered() {
    const bool rendered = uiState().browser.previewEdits && m_rendered && !m_rendered->currentMat().empty();
    m_loaded->setVisible(!rendered);
    if (m_rendered)
        m_rendered->setVisible(rendered);
}

void BrowserItem::setSelected(bool selected) {
    BaseListItem::setSelected(selected);
    m_captions->setSelected(selected);
    // Square pictures without captions cover all of the tile that would show it.
    const UIState::Browser::Grid& grid = uiState().browser.grid;
    const bool framed = selected && grid.square && !grid.showInfo;
    // Both pictures get the frame, also the hidden one, so that swapping them needs no further
    // update.
    m_loaded->setSelected(framed);
    if (m_rendered)
        m_rendered->setSelected(framed);
}

void BrowserItem::showContextMenu(QContextMenuEvent* event) {
    const BrowserSelection selection = BrowserSelection::fromModel(key());
    std::vector<QWidget*> marked;
    // Selected images without a tile at the moment can't be marked, but the menu still gets the
    // whole selection.
    for (const SelectionItem& target : selection.targets())
        if (QWidget* const item = parentListView(this)->findItem(selectionItemKey(target)))
            marked.push_back(item);
    popupContextMenu(this, event->globalPos(), menu_defs::browserItemContextMenu(selection), marked);
}
