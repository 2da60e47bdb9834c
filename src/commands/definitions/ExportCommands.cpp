/*
 * Offers export from the editor and from the browser, and ties each command to the function that
 * does the work. Editor commands depend on the workspace, the crop mode and the number of open
 * images, the browser's on the selection. Where a menu supplies the object, the lambda unpacks it
 * from CommandArgs.
 */
#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/Commands.h"
#include "engine/EditManager.h"
#include "ui/BatchExport.h"

using commands::tr;

namespace {
// The flag is the crop mode, so export waits until the crop tool is closed.
bool canExport() {
    return UIStateService::instance().isEditorWorkspace() && !UIStateService::instance().editorFlag();
}

// Needs a second open image; with one it would match the plain export.
bool canExportAll() {
    return canExport() && EditManager::instance().contexts().size() > 1;
}

// Checks the workspace too, because a selection in the model doesn't tell whether the browser is
// on screen.
bool browserHasSelection() {
    return UIStateService::instance().isBrowserWorkspace() && !browserFoldersModel().selection.empty();
}
} // namespace

// An image file or project missing from the arguments is passed on as an empty string.
void commands::addExportCommandsTo(CommandManager& manager) {
    const QString title = tr("Export");
    manager.add({
        // Only the filmstrip's menu runs it, whose entry is always enabled.
        {.key = ck::editor::strip::Export,
         .title = title,
         .action = [](const CommandArgs& args) { return exportFilmstripItem(args.imageFile.value_or("")); }},
        {.key = ck::editor::BatchExport_CurrentEditorContext,
         .title = title,
         .tooltip = tr("Export Image"),
         .hotkey = {Qt::Key_E, {HotkeyModifier::Ctrl}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Export image"),
         .setButtonText = true,
         .enabledPredicate = canExport,
         .action = exportCurrentEditorContext},
        {.key = ck::editor::BatchExport_AllEditorContexts,
         .title = tr("Export All"),
         .tooltip = tr("Export All"),
         .hotkey = {Qt::Key_E, {HotkeyModifier::Ctrl, HotkeyModifier::Shift}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Export all Filmstrip images"),
         .hideWhenDisabled = true,
         .enabledPredicate = canExportAll,
         .action = exportAllEditorContexts},
        {.key = ck::browser::BatchExport_BrowserSelection_OrContext,
         .title = title,
         .tooltip = title,
         .enabledPredicate = browserHasSelection,
         .action =
             [](const CommandArgs& args) { return exportBrowserSelection(BrowserSelection::ofArgs(args)); }},
        {.key = ck::browser::BatchExport::Tree_Directory,
         .title = title,
         .tooltip = title,
         .enabledPredicate = [] { return true; },
         .action =
             [](const CommandArgs& args) {
                 // Without a folder from the menu, the browser's current one is exported, read
                 // when the command runs and not when it is defined.
                 return exportFolder(args.directory.value_or(uiState().browser.directory.current));
             }},
        // As with the filmstrip's.
        {.key = ck::browser::BatchExport::Project_Contextual,
         .title = title,
         .tooltip = title,
         .action = [](const CommandArgs& args) { return exportProject(args.project.value_or("")); }},
    });
}
