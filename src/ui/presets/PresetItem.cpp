/*
 * Shows a preset as a square preview with its caption below. The preset's path is both the key of
 * the item and what the preview is made from, so a renamed preset keeps its item and only gets new
 * texts.
 */
#include "ui/presets/PresetItem.h"

#include "commands/MenuDefinitions.h"
#include "presets/PresetsManager.h"
#include "ui/thumbnails/DeferredImage_Rendered.h"

#include <QContextMenuEvent>
#include <QLabel>

// m_preview is built from m_id, so m_id must stay declared first.
PresetItem::PresetItem(const PresetEntry& preset, bool large)
    : BaseListItem(sizeOf(large))
    , m_id(preset.path)
    , m_preview(new DeferredImage_Rendered_Preset(
          m_id,
          {.width = width(), .height = width(), .cropToFill = true, .cornerRadius = 7, .keepSize = true},
          this))
    , m_caption(new QLabel(this)) {
    m_caption->setTextFormat(Qt::PlainText);
    m_caption->setProperty("list_item_primary", true);
    m_caption->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    // Below the picture a small item has 152 - 123 - 2 = 27 pixels left for text, a large one only
    // 270 - 250 - 2 = 18, so the large one stays on a single line.
    m_caption->setWordWrap(!large);
    // Two lines just fit.
    m_caption->setGeometry(4, width() + 2, width() - 8, height() - width() - 2);
    polishTargets.push_back(m_caption);
    showTexts(preset);
    setSelected(false);
}

void PresetItem::showTexts(const PresetEntry& preset) {
    m_caption->setText(QString::fromStdString(preset.caption));
    // There it tells the film.
    if (preset.category == PresetsManager::lastEditsFixed)
        setToolTip(QString::fromStdString(preset.creator));
}

void PresetItem::refreshPreview() {
    m_preview->requestRender();
}

void PresetItem::clearPreview() {
    m_preview->clear();
}

void PresetItem::showContextMenu(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::presetItemContextMenu(m_id), {this});
}
