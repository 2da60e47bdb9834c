/*
 * Declares the item that pairs a loaded picture with a rendered one.
 */
#pragma once

#include "edit/EditSettings.h"
#include "ui/kit/BaseListItem.h"

struct CatalogSnapshot;
class DeferredImage_Loaded;
class DeferredImage_Rendered;

/// A snapshot of the open image, as it looked then.
class SnapshotItem final : public BaseListItem {
    Q_OBJECT

public:
    SnapshotItem(const CatalogSnapshot& snapshot, const std::string& image, bool large);

    // The picture is a square as wide as the item, which leaves 20 pixels for the caption when
    // large and 23 when small.
    static QSize sizeOf(bool large) { return large ? QSize(250, 270) : QSize(123, 146); }

    std::string key() const override { return m_id; }

protected:
    void showContextMenu(QContextMenuEvent* event) override;

private:
    void render();

    const std::string m_id;
    // Read once, at construction; render uses its state later.
    const EditSettings m_edits;
    DeferredImage_Loaded* const m_loaded;
    DeferredImage_Rendered* const m_rendered;
};
