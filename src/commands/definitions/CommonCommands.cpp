/*
 * Defines the commands of the editor, of its film presets and of the whole program, and registers
 * them with the command manager. Three functions build lists of definitions that tie a key to its
 * texts, hotkey, condition and action; addCommonCommandsTo hands them over. The conditions read
 * the UI state, the undo history or the presets whenever they are called, so nothing has to be
 * updated here when those change. Some commands have no action: for them other parts of the
 * program react to the key.
 */
#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/definitions/Commands.h"
#include "commands/definitions/EditorActions.h"
#include "commands/definitions/GlobalActions.h"
#include "commands/definitions/PresetActions.h"
#include "engine/UndoHistory.h"
#include "presets/PresetsManager.h"
#include "ui/dialogs/ProfileDownload.h"

using namespace ck::editor;
using commands::tr;

namespace {
// The weaker of the two editor conditions: it also holds during a crop, which is why the two panel
// commands use it and the commands that change or compare edits do not.
bool inEditor() {
    return UIStateService::instance().isEditorWorkspace();
}

/// Not while the crop is being edited.
bool canEdit() {
    // The workspace is tested first; the flag is read just for the editor.
    return inEditor() && !UIStateService::instance().editorFlag();
}

// Members that a definition leaves out keep their defaults, and those it names must stand in the
// order of their declaration in CommandDefinition, or the code does not compile. The hotkeys here
// include bare letters such as R and L, so the commands that have one also set ignoreInTextField:
// typing an "r" into a field must not reset the edits.
std::vector<CommandDefinition> editCommands() {
    // Two pairs share a key. Undo and redo both use Ctrl+Z and differ by Shift. The two commands
    // on Space differ by the moment: the first shows the original when the key goes down, the
    // second has fireOnPress off and fireOnRelease on and hides it when the key comes up. Changing
    // the hotkey of one of these two means changing the other, or the original would stay on view
    // after the key is let go.
    return {
        {.key = edit::ResetAll,
         .title = tr("Reset All"),
         .tooltip = tr("Reset Edits to the defaults"),
         .hotkey = {Qt::Key_R},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Reset all edits to the defaults"),
         .ignoreInTextField = true,
         .enabledPredicate = canEdit,
         .action = actions::resetAllEdits},
        {.key = edit::Undo,
         .title = tr("Undo"),
         .tooltip = tr("Undo Last Edits"),
         .hotkey = {Qt::Key_Z, {HotkeyModifier::Ctrl}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Undo last edit"),
         .ignoreInTextField = true,
         .enabledPredicate = [] { return canEdit() && UndoHistory::instance().canUndo(); },
         .action = actions::undoEdit},
        {.key = edit::Redo,
         .title = tr("Redo"),
         .tooltip = tr("Redo Last Edits"),
         .hotkey = {Qt::Key_Z, {HotkeyModifier::Ctrl, HotkeyModifier::Shift}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Redo last edit"),
         .ignoreInTextField = true,
         .enabledPredicate = [] { return canEdit() && UndoHistory::instance().canRedo(); },
         .action = actions::redoEdit},
        {.key = view::FunctionPanel,
         .title = tr("Left Panel"),
         .tooltip = tr("Show/Hide Left Panel"),
         .enabledPredicate = inEditor,
         .action = actions::toggleEditorFunctionPanel},
        {.key = view::ToolsPanel,
         .title = tr("Tools Panel"),
         .tooltip = tr("Show/Hide Tools Panel"),
         .enabledPredicate = inEditor,
         .action = actions::toggleEditorToolsPanel},
        {.key = view::SwitchInspector,
         .title = tr("Inspector"),
         .tooltip = tr("Show or hide Inspector"),
         .hotkey = {Qt::Key_I},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Show/hide Inspector"),
         .ignoreInTextField = true,
         .enabledPredicate = canEdit,
         .action = actions::toggleInspector},
        {.key = view::SwitchClipping,
         .title = tr("Clipping"),
         .tooltip = tr("Show or hide Clipping"),
         .hotkey = {Qt::Key_U},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Show/hide clipping warning"),
         .ignoreInTextField = true,
         .enabledPredicate = canEdit,
         .action = actions::toggleClipping},
        {.key = edit::RestoreLastSession,
         .title = tr("Restore last used Edits"),
         .tooltip = tr("Restore last used Edits"),
         .hotkey = {Qt::Key_L},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Restore last used edits"),
         .ignoreInTextField = true,
         .enabledPredicate = canEdit,
         .action = actions::restoreSavedEdits},
        // The editor's toolbar does the work of both.
        {.key = view::FixedZoom,
         .title = tr("Fixed Zoom"),
         .tooltip = tr("Zoom to fit / Zoom to 100%"),
         .enabledPredicate = canEdit},
        {.key = view::ShowPreview,
         .title = tr("Show Preview"),
         .tooltip = tr("Preview Before/After"),
         .enabledPredicate = canEdit},
        {.key = view::ActivatePreviewOriginalPanel,
         .hotkey = {Qt::Key_Space},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Hold to compare with the original"),
         .ignoreInTextField = true,
         .enabledPredicate = canEdit,
         .action = actions::showOriginalPreview},
        {.key = view::DeactivatePreviewOriginalPanel,
         .hotkey = {Qt::Key_Space},
         .ignoreInTextField = true,
         .fireOnPress = false,
         .fireOnRelease = true,
         .enabledPredicate = canEdit,
         .action = actions::hideOriginalPreview},
    };
}

// Stricter than inEditor: the list of presets must be the open panel. Without this, the arrow keys
// and Backspace would act on a list the user does not see.
bool showsPresets() {
    return inEditor() && uiState().editor.panels.function == functionPage::presets;
}

/// Menus name the preset.
CommandAction forPreset(bool (*action)(const std::string&)) {
    // Adapts an action that takes a preset's id to the form commands need. The function pointer is
    // captured by value, because the lambda outlives this call. Without a preset in the arguments
    // the action gets an empty string, so an action wrapped here has to cope with one.
    return [=](const CommandArgs& args) { return action(args.preset.value_or("")); };
}

// The conditions differ by what a command needs. Creating, importing and marking a favourite work
// anywhere in the editor, deleting and the arrow keys need the list of presets to be open. Just
// the up arrow carries a text for the sheet, whose keys "↑ ↓" stand for both directions, so the
// down arrow has none and the pair takes one line.
std::vector<CommandDefinition> presetCommands() {
    return {
        {.key = tools::AddNewPreset,
         .tooltip = tr("Create new Film Preset with current Edits"),
         .hotkey = {Qt::Key_A},
         .sheetGroup = hotkeyGroup::filmPresets,
         .sheetDescription = tr("Create Film Preset from current edits"),
         .ignoreInTextField = true,
         .enabledPredicate = inEditor,
         .action = actions::createPresetFromEdits},
        {.key = tools::DeletePreset,
         .title = tr("Delete"),
         .tooltip = tr("Delete Film Preset"),
         .hotkey = {Qt::Key_Backspace},
         .sheetGroup = hotkeyGroup::filmPresets,
         .sheetDescription = tr("Delete selected Film Preset"),
         .ignoreInTextField = true,
         .enabledPredicate =
             [] {
                 // A condition gets no arguments, so it judges the preset selected in the UI
                 // state. Presets that the user may not edit cannot be deleted, and the manager is
                 // asked just while the list is open.
                 return showsPresets() &&
                        PresetsManager::instance().isUserEditable(uiState().editor.selection.presetId);
             },
         .action = forPreset(actions::deletePreset)},
        {.key = tools::ImportPreset,
         .tooltip = tr("Import Film Preset"),
         .ignoreInTextField = true,
         .enabledPredicate = inEditor,
         .action = actions::importPreset},
        {.key = tools::ExportPreset,
         .title = tr("Export"),
         .tooltip = tr("Export Film Preset"),
         .ignoreInTextField = true,
         .enabledPredicate =
             [] {
                 // Asks for the editor alone and not for the open list, so the selected preset can
                 // be exported while another panel is shown.
                 return inEditor() &&
                        PresetsManager::instance().isExportable(uiState().editor.selection.presetId);
             },
         .action = forPreset(actions::exportPreset)},
        // Only the menu of a preset runs these two, whose entries have a state of their own.
        {.key = tools::RenamePreset,
         .title = tr("Rename"),
         .tooltip = tr("Rename Film Preset"),
         .ignoreInTextField = true,
         .action = forPreset(actions::renamePreset)},
        {.key = tools::RewritePreset,
         .title = tr("Rewrite"),
         .tooltip = tr("Rewrite Film Preset"),
         .ignoreInTextField = true,
         .action = forPreset(actions::rewritePreset)},
        // The list of presets reacts to both.
        {.key = tools::ArrowUp,
         .hotkey = {Qt::Key_Up},
         .sheetGroup = hotkeyGroup::filmPresets,
         .sheetDescription = tr("Previous / next Film Preset"),
         .sheetKeys = QStringLiteral("↑ ↓"),
         .ignoreInTextField = true,
         .enabledPredicate = showsPresets},
        {.key = tools::ArrowDown,
         .hotkey = {Qt::Key_Down},
         .ignoreInTextField = true,
         .enabledPredicate = showsPresets},
        {.key = tools::ToggleLikePreset,
         .enabledPredicate = inEditor,
         .action = actions::toggleFavoritePreset},
    };
}

// These commands depend on neither workspace nor selection. Among them just the preferences have a
// hotkey; the others are reached by their key alone.
std::vector<CommandDefinition> globalCommands() {
    // Captures nothing, so every definition can hold a copy of it after this function has
    // returned.
    const auto always = [] { return true; };
    return {
        {.key = ck::global::ReinitReloadedProfiles,
         .enabledPredicate = always,
         .action = actions::reloadFilmProfiles},
        {.key = ck::global::ShowSettings,
         .title = tr("Preferences"),
         .tooltip = tr("Preferences"),
         .hotkey = {Qt::Key_S},
         .sheetGroup = hotkeyGroup::global,
         .sheetDescription = tr("Open Preferences"),
         .ignoreInTextField = true,
         .enabledPredicate = always,
         .action = actions::openPreferences},
        {.key = ck::global::ShowHotkeys,
         .title = tr("Keyboard Shortcuts"),
         .tooltip = tr("Keyboard Shortcuts"),
         .enabledPredicate = always,
         .action = actions::showHotkeySheet},
        {.key = ck::global::ShowQuickGuide,
         .title = tr("Quick Guide"),
         .tooltip = tr("Open the Orvitone online manuals"),
         .enabledPredicate = always,
         .action = actions::openOnlineManual},
        {.key = ck::global::ShowUpdateProfiles,
         .title = tr("Update Film Profiles"),
         .tooltip = tr("Update Film Profiles"),
         .enabledPredicate = always,
         .action = showProfileDownloadHelper},
        {.key = ck::global::CheckForUpdates,
         .title = tr("Check for Updates"),
         .tooltip = tr("Check for Updates"),
         .enabledPredicate = always,
         .action = actions::checkForUpdates},
    };
}
} // namespace

void commands::addCommonCommandsTo(CommandManager& manager) {
    // The order of the calls decides the order on the sheet of shortcuts: moving one moves its
    // whole group there.
    manager.add(editCommands());
    // The opposite of the hotkeys above: pressNeedsTextField ties the command to a text field,
    // whereas those with ignoreInTextField keep out of one. It has no action, as the fields
    // themselves give up the focus.
    manager.add({
        // The text fields react to it.
        {.key = ck::global::RemoveEditFocus,
         .pressNeedsTextField = true,
         .enabledPredicate = [] { return true; }},
    });
    manager.add(presetCommands());
    manager.add(globalCommands());
}
