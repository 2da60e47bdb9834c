/*
 * Shows one open image through two pictures of the same size that take turns: the loaded one, and
 * one rendered from it with the present edits. When the loaded picture is ready, render hands its
 * pixels and the edits to the second, and when that is ready, showRightImage decides which of them
 * is seen. Signals of EditManager start the same path again. The item keeps only the key of its
 * context and looks the context up each time, because the image may have been closed meanwhile.
 */
#include "ui/editor/FilmStripItem.h"

#include "app/UIStateService.h"
#include "commands/MenuDefinitions.h"

#include <QContextMenuEvent>
#include <tuple>

namespace {
// Loads at 2.5 times the item's size: an item of 80 x 80 gets a picture of 200 x 200.
DeferredImage::Config configFor(QSize size) {
    // Sharp enough for a strip that is made higher.
    const QSize loaded = size * 2.5;
    return {.width = loaded.width(),
            .height = loaded.height(),
            .cropToFill = true,
            .cornerRadius = 7,
            .keepSize = true};
}

// Compares just the settings that the loaded picture depends on. Other edits need a new rendering
// but no new loading.
bool areDevelopedAlike(const EditSettings& a, const EditSettings& b) {
    return std::tie(a.raw_mode, a.orv_raw, a.apple_raw, a.source) ==
           std::tie(b.raw_mode, b.orv_raw, b.apple_raw, b.source);
}
} // namespace

// The slot id goes first; the path is the key only where there is no slot id.
std::string FilmStripItem::keyOf(const EditContext& context) {
    return context.slotId.empty() ? context.path : context.slotId;
}

FilmStripItem::FilmStripItem(const EditContext& context, QSize size)
    : BaseListItem(size)
    , m_key(keyOf(context))
    , m_developed(context.settings)
    , m_loaded(new DeferredImage_Loaded({context.path, context.slotId, {}}, configFor(size), this))
    , m_rendered(new DeferredImage_Rendered(configFor(size), this)) {
    // In a constructor this call reaches this class's own version, which uses both pictures, so
    // they have to exist by now.
    setItemSize(size);
    showRightImage();

    EditManager& manager = EditManager::instance();
    subscriptions += UIStateService::instance().follow(
        [](const UIState& ui) { return ui.editor.previewEdits; }, [this](bool) { showRightImage(); });
    // The edits are published for the current image only, so the other items ignore them.
    subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings&) {
        if (keyOf(EditManager::instance().currentContext()) == m_key)
            render();
    });
    subscriptions += manager.contextsChanged.subscribe([this](int) { render(); });
    subscriptions += manager.gotSource_JustCropped.subscribe([this](int) {
        // The file's own profile has got its name.
        const EditContext& current = EditManager::instance().currentContext();
        // Takes over the source settings without setEdits. Otherwise the next render would find
        // them changed and have the picture developed again just because the profile's name was
        // filled in.
        if (keyOf(current) == m_key && m_developed.source.icc_profile.empty())
            m_developed.source = current.settings.source;
    });
    subscriptions +=
        manager.rawPreviewStored.subscribe([this, path = context.path](const std::string& stored) {
            if (stored == path)
                m_loaded->reload();
        });
    connect(m_loaded, &DeferredImage::ready, this, &FilmStripItem::render);
    connect(m_rendered, &DeferredImage::ready, this, &FilmStripItem::showRightImage);
}

void FilmStripItem::setSelected(bool selected) {
    BaseListItem::setSelected(selected);
    m_loaded->setSelected(selected);
    m_rendered->setSelected(selected);
}

void FilmStripItem::setItemSize(QSize size) {
    // Has to be read before the base class sets the new size. A smaller item can go on using the
    // picture it has.
    const bool grows = size.width() > width();
    BaseListItem::setItemSize(size);
    m_loaded->setFixedSize(size);
    m_rendered->setFixedSize(size);
    if (grows)
        render();
}

// Remembers the edits before passing them on, so the next call with the same development does
// nothing.
void FilmStripItem::followDevelopment(const EditSettings& edits) {
    if (areDevelopedAlike(edits, m_developed))
        return;
    m_developed = edits;
    m_loaded->setEdits(edits);
}

void FilmStripItem::render() {
    const EditContext* const context = EditManager::instance().findContext(m_key);
    if (!context)
        return;
    followDevelopment(context->settings);
    // Empty until the picture has been loaded; its ready signal then calls render again.
    const cv::Mat source = m_loaded->currentMat();
    if (source.empty())
        return;
    m_loaded->setCropped(context->settings.crop.enabled);
    m_rendered->setCropped(context->settings.crop.enabled);
    m_rendered->setSource(source);
    m_rendered->setState(context->settings.state);
    m_rendered->scheduleRender();
}

void FilmStripItem::showRightImage() {
    // Until the first rendering is there, the loaded picture stands in, so the item isn't blank.
    const bool edited = uiState().editor.previewEdits && !m_rendered->currentMat().empty();
    m_loaded->setVisible(!edited);
    m_rendered->setVisible(edited);
}

void FilmStripItem::showContextMenu(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::filmStripItemContextMenu(m_key), {this});
}
