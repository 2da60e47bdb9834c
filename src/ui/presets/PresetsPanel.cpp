/*
 * Stacks the film tool above the preset list, and forgets the chosen preset when a later edit
 * departs from it.
 */
#include "ui/presets/PresetsPanel.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "ui/presets/PresetList.h"
#include "ui/presets/PresetsTool.h"

PresetsPanel::PresetsPanel(QWidget* parent)
    : QWidget(parent) {
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(4);
    layout->addWidget(new PresetsTool(StylingCode::Single));
    // The stretch of 1 gives the list the height that the tool leaves.
    layout->addWidget(new PresetList, 1);

    // After any other edit the image no longer shows the preset.
    m_subscriptions += EditManager::instance().subject_EditSettings.subscribe([](const EditSettings& edits) {
        // With nothing chosen, returning here spares a needless change of the UI state.
        if (edits.presetApplied || edits.noHistory || uiState().editor.selection.presetId.empty())
            return;
        UIStateService::instance().change([](UIState& ui) { ui.editor.selection.presetId.clear(); });
    });
}
