#pragma once

#include "presets/PresetsManager.h"
#include "ui/kit/BaseListView.h"

/// The listed film presets, each shown on the open image. A click or the arrow keys apply one.
class PresetList final : public BaseListView {
    Q_OBJECT

public:
    explicit PresetList(QWidget* parent = nullptr);

protected:
    void onItemClicked(int index) override;

private:
    void showPresets(const PresetsState& presets);
    void rebuild(const PresetsState& presets);
    void showChosen();
};
