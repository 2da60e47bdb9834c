/*
 * Shows a snapshot in two stages. The image is first loaded with the snapshot's edits; once that
 * is ready, its pixels and the edit state go to a renderer, whose picture then covers the loaded
 * one. The time the snapshot was made stands below.
 */
#include "ui/presets/SnapshotItem.h"

#include "catalog/Catalog.h"
#include "commands/MenuDefinitions.h"
#include "ui/thumbnails/DeferredImage_Loaded.h"
#include "ui/thumbnails/DeferredImage_Rendered.h"

#include <QContextMenuEvent>
#include <QDateTime>
#include <QLabel>

namespace {
DeferredImage::Config configFor(QSize item) {
    return {.width = item.width(),
            .height = item.width(),
            .cropToFill = true,
            .cornerRadius = 7,
            .keepSize = true};
}

QString timeOf(const CatalogSnapshot& snapshot) {
    // The time is stored in seconds and shown as local time on a 24-hour clock.
    return QDateTime::fromSecsSinceEpoch(snapshot.created_at).toString(QStringLiteral("dd-MM-yyyy hh:mm"));
}
} // namespace

// The order of the members matters: m_id finds the edits, and the edits go to m_loaded. If the
// catalog has none, default settings stand in.
SnapshotItem::SnapshotItem(const CatalogSnapshot& snapshot, const std::string& image, bool large)
    : BaseListItem(sizeOf(large))
    , m_id(snapshot.id)
    , m_edits(catalogInstance().loadSnapshotEditState(m_id).value_or(EditSettings()))
    , m_loaded(new DeferredImage_Loaded({image, {}, m_edits}, configFor(size()), this))
    , m_rendered(new DeferredImage_Rendered(configFor(size()), this)) {
    // Created after m_loaded, it lies on top and would hide it before having a picture.
    m_rendered->hide();
    connect(m_loaded, &DeferredImage::ready, this, &SnapshotItem::render);
    connect(m_rendered, &DeferredImage::ready, m_rendered, &QWidget::show);

    auto* const caption = new QLabel(timeOf(snapshot), this);
    caption->setProperty("list_item_secondary", true);
    caption->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    caption->setGeometry(4, width() + 4, width() - 8, height() - width() - 4);
    polishTargets.push_back(caption);
    setSelected(false);
}

// Source and state must both be set before the rendering is scheduled.
void SnapshotItem::render() {
    m_rendered->setSource(m_loaded->currentMat());
    m_rendered->setState(m_edits.state);
    m_rendered->scheduleRender();
}

void SnapshotItem::showContextMenu(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::snapshotItemContextMenu(m_id), {this});
}
