#pragma once

#include "presets/PresetEntry.h"
#include "ui/kit/BaseListItem.h"

class DeferredImage_Rendered_Preset;
class QLabel;

/// A film preset, shown on the open image.
class PresetItem final : public BaseListItem {
    Q_OBJECT

public:
    PresetItem(const PresetEntry& preset, bool large);

    static QSize sizeOf(bool large) { return large ? QSize(250, 270) : QSize(123, 152); }

    std::string key() const override { return m_id; }
    /// The preset may have got another name.
    void showTexts(const PresetEntry& preset);
    /// The image or the preset has changed.
    void refreshPreview();
    /// The image can't be loaded.
    void clearPreview();

protected:
    void showContextMenu(QContextMenuEvent* event) override;

private:
    const std::string m_id;
    DeferredImage_Rendered_Preset* const m_preview;
    QLabel* const m_caption;
};
