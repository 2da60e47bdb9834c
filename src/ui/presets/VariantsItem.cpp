/*
 * Shows a preset's preview with two lines of text below it, placed by fixed offsets from the
 * item's width.
 */
#include "ui/presets/VariantsItem.h"

#include "ui/thumbnails/DeferredImage_Rendered.h"

#include <QLabel>

VariantsItem::VariantsItem(const PresetEntry& preset, QSize size)
    : BaseListItem(size)
    , m_id(preset.path) {
    // No pointer is kept: the item owns the preview as its parent and never addresses it again.
    new DeferredImage_Rendered_Preset(
        m_id, {.width = width(), .height = width(), .cornerRadius = 7, .keepSize = true}, this);
    const QString author = QString::fromStdString(preset.creator);
    addCaption(0, QString::fromStdString(preset.caption), "list_item_primary_bigger");
    // Without an author the line stays blank rather than reading "by".
    addCaption(1, author.isEmpty() ? author : tr("by %1").arg(author), "list_item_secondary");
    setSelected(false);
}

/// In a lower item the captions are cut off.
void VariantsItem::addCaption(int line, const QString& text, const char* style) {
    auto* const caption = new QLabel(text, this);
    caption->setProperty(style, true);
    caption->setTextFormat(Qt::PlainText);
    caption->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    caption->setGeometry(4, width() + 4 + 18 * line, width() - 8, 18);
}
