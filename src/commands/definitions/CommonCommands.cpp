#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/definitions/Commands.h"
#include "commands/definitions/EditorActions.h"
#include "commands/definitions/GlobalActions.h"
#include "engine/UndoHistory.h"
#include "ui/ProfileDownload.h"

using namespace ck::editor;
using commands::tr;

namespace {
bool inEditor() {
    return UIStateService::instance().isEditorWorkspace();
}

/// Not while the crop is being edited.
bool canEdit() {
    return inEditor() && !UIStateService::instance().editorFlag();
}

std::vector<CommandDefinition> editCommands() {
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

std::vector<CommandDefinition> globalCommands() {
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
    manager.add(editCommands());
    manager.add({
        // The text fields react to it.
        {.key = ck::global::RemoveEditFocus,
         .pressNeedsTextField = true,
         .enabledPredicate = [] { return true; }},
    });
    manager.add(globalCommands());
}
