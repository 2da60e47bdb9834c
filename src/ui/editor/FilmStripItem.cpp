#include "ui/editor/FilmStripItem.h"

#include "app/UIStateService.h"
#include "commands/MenuDefinitions.h"

#include <QContextMenuEvent>

namespace {
DeferredImage::Config configFor(QSize size) {
    // Sharp enough for a strip that is made higher.
    const QSize loaded = size * 2.5;
    return {.width = loaded.width(),
            .height = loaded.height(),
            .cropToFill = true,
            .cornerRadius = 7,
            .keepSize = true};
}
} // namespace

std::string FilmStripItem::keyOf(const EditContext& context) {
    return context.slotId.empty() ? context.path : context.slotId;
}

FilmStripItem::FilmStripItem(const EditContext& context, QSize size)
    : BaseListItem(size)
    , m_key(keyOf(context))
    , m_loaded(new DeferredImage_Loaded({context.path, context.slotId, {}}, configFor(size), this))
    , m_rendered(new DeferredImage_Rendered(configFor(size), this)) {
    setItemSize(size);
    showRightImage();

    EditManager& manager = EditManager::instance();
    subscriptions += UIStateService::instance().follow(
        [](const UIState& ui) { return ui.editor.previewEdits; }, [this](bool) { showRightImage(); });
    subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings&) {
        if (keyOf(EditManager::instance().currentContext()) == m_key)
            render();
    });
    subscriptions += manager.contextsChanged.subscribe([this](int) { render(); });
    connect(m_loaded, &DeferredImage::ready, this, &FilmStripItem::render);
    connect(m_rendered, &DeferredImage::ready, this, &FilmStripItem::showRightImage);
}

void FilmStripItem::setSelected(bool selected) {
    BaseListItem::setSelected(selected);
    m_loaded->setSelected(selected);
    m_rendered->setSelected(selected);
}

void FilmStripItem::setItemSize(QSize size) {
    const bool grows = size.width() > width();
    BaseListItem::setItemSize(size);
    m_loaded->setFixedSize(size);
    m_rendered->setFixedSize(size);
    if (grows)
        render();
}

void FilmStripItem::render() {
    const EditContext* const context = EditManager::instance().findContext(m_key);
    const cv::Mat source = m_loaded->currentMat();
    if (!context || source.empty())
        return;
    m_loaded->setCropped(context->settings.crop.enabled);
    m_rendered->setCropped(context->settings.crop.enabled);
    m_rendered->setSource(source);
    m_rendered->setState(context->settings.state);
    m_rendered->scheduleRender();
}

void FilmStripItem::showRightImage() {
    const bool edited = uiState().editor.previewEdits && !m_rendered->currentMat().empty();
    m_loaded->setVisible(!edited);
    m_rendered->setVisible(edited);
}

void FilmStripItem::showContextMenu(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::filmStripItemContextMenu(m_key), {this});
}
