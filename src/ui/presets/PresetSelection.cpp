/*
 * Writes the id to the UI state first, then applies the preset if the manager finds one under that
 * id.
 */
#include "ui/presets/PresetSelection.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "presets/PresetsManager.h"

void choosePreset(const std::string& id) {
    UIStateService::instance().change([&](UIState& ui) { ui.editor.selection.presetId = id; });
    if (const PresetEntry* const preset = PresetsManager::instance().findPreset(id))
        EditManager::instance().applyPresetState(*preset);
}
