/*
 * Describes the editor's commands as data: key, texts, hotkey, conditions and action. Four
 * functions build the definitions by family, and addEditorCommandsTo hands them to the
 * CommandManager. The conditions read UIStateService and EditManager anew at each call, so a
 * definition holds no state that could go stale. Several hotkeys are used twice: Q, W, Return and
 * Escape have two entries each, whose conditions exclude each other. Keep these pairs exact
 * opposites when changing them, or one key press would have two candidates or none.
 */
#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/definitions/Commands.h"
#include "commands/definitions/EditorActions.h"
#include "engine/EditManager.h"
#include "ui/export/BatchExport.h"

using namespace ck::editor;
using commands::tr;

namespace {
bool inEditor() {
    return UIStateService::instance().isEditorWorkspace();
}

// The service's editor flag stands for the crop mode: actions::toggleCropTool flips it, and
// leaveCrop and leaveEditor clear it.
bool isCropping() {
    return UIStateService::instance().editorFlag();
}

// Compares the open page with the wanted one and then that result with shown. With shown false it
// also holds while no page or another page is open; outside the editor it is false either way. The
// lambda keeps the pointer and not the text, so page must outlive the definition, as a constant
// does.
std::function<bool()> whilePage(const char* page, bool shown) {
    return [=] { return inEditor() && (uiState().editor.panels.function == page) == shown; };
}

// Used as a pair: within the editor exactly one of the show and hide commands is enabled, outside
// it neither is.
std::function<bool()> whileStatusBar(bool shown) {
    return [=] { return inEditor() && uiState().editor.panels.statusBar == shown; };
}

// One open image has no neighbour to go to, so at least two contexts are needed. The same limit
// suits applying the current edits to the filmstrip, which skips the image they come from.
bool filmstripNavigable() {
    return inEditor() && EditManager::instance().contexts().size() > 1;
}

// The workspace is checked first, so EditManager isn't asked while the browser is shown.
bool hasImage() {
    return inEditor() && EditManager::instance().hasActiveRenderer();
}

// Looks for copied settings but not for an active image; without one, the action finds no target
// and answers false.
bool canPaste() {
    return inEditor() && EditManager::instance().hasCopiedSettings();
}

// Export is off while the crop tool is open, and comes back as soon as the flag is cleared.
bool canExport() {
    return inEditor() && !isCropping();
}

/// An action for what the menu was opened on.
template <class Result>
CommandAction with(std::optional<std::string> CommandArgs::*object, Result (*action)(const std::string&)) {
    // The member pointer picks the argument that the action needs, for example the snapshot for
    // deleteSnapshot and the image file for copyEditsOfFile. An absent argument arrives as an
    // empty string, so the actions must cope with an id or path that names nothing. Result may be
    // void as well as bool, which is why applySnapshot and deleteSnapshot can both be wrapped.
    return [=](const CommandArgs& args) { return action((args.*object).value_or("")); };
}

// Each side panel takes two definitions with the same hotkey, one to show and one to hide it. The
// sheet text stands just at the showing one and speaks of both directions, so the hotkey sheet
// needs no second line.
std::vector<CommandDefinition> panelCommands() {
    // Example with the presets open: Q meets whilePage(presets, true) and hides the panel, while W
    // meets whilePage(snapshots, false) and puts the snapshots in its place. Pressing W again then
    // hides them.
    return {
        {.key = view::SwitchCrop,
         .title = tr("Crop Tool"),
         .tooltip = tr("Crop Tool"),
         .ignoreInTextField = true,
         .enabledPredicate = inEditor,
         .action = actions::toggleCropTool},
        {.key = view::ShowPresetsPanel,
         .title = tr("Film Presets"),
         .tooltip = tr("Show Film Presets Panel"),
         .hotkey = {Qt::Key_Q},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Show/hide Film Presets panel"),
         .enabledPredicate = whilePage(functionPage::presets, false),
         .action = actions::showPresetsPanel},
        {.key = view::HidePresetsPanel,
         .hotkey = {Qt::Key_Q},
         .enabledPredicate = whilePage(functionPage::presets, true),
         .action = actions::hideEditorFunctionPanel},
        {.key = view::ShowShowSnapshotsPanel,
         .title = tr("Snapshots"),
         .tooltip = tr("Show Snapshots Panel"),
         .hotkey = {Qt::Key_W},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Show/hide Snapshots panel"),
         .enabledPredicate = whilePage(functionPage::snapshots, false),
         .action = actions::showSnapshotsPanel},
        {.key = view::HideShowSnapshotsPanel,
         .hotkey = {Qt::Key_W},
         .enabledPredicate = whilePage(functionPage::snapshots, true),
         .action = actions::hideEditorFunctionPanel},
        {.key = view::SwitchMaximizeClient,
         .hotkey = {Qt::Key_F},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Expand preview to full window"),
         .enabledPredicate = inEditor,
         .action = actions::toggleEditorMaximize},
    };
}

// Return and Escape mean different things while cropping. All four of their entries are enabled by
// hasImage, so what separates them is runnablePredicate: with the crop tool open, Return runs
// DeactivateCrop_Apply, otherwise CloseEditor_Apply. Dropping one of these predicates would let
// Return or Escape leave the editor in the middle of a crop.
std::vector<CommandDefinition> navigationCommands() {
    // The exact negation of isCropping, so that one entry of each pair can run at any time.
    const auto isNotCropping = [] { return !isCropping(); };
    // Applying a crop just leaves the mode and writes no edit settings here. Escape goes through
    // EditManager::cancelCrop instead.
    const auto leaveCrop = [] { UIStateService::instance().setEditorFlag(false, true); };
    // The arrows carry no action. Their sheet line is written once, at the left arrow, whose
    // sheetKeys names both keys; the right one therefore has no sheet text.
    return {
        // The filmstrip reacts to both.
        {.key = tools::ArrowLeft,
         .hotkey = {Qt::Key_Left},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Previous / next Filmstrip image"),
         .sheetKeys = QStringLiteral("← →"),
         .ignoreInTextField = true,
         .enabledPredicate = filmstripNavigable},
        {.key = tools::ArrowRight,
         .hotkey = {Qt::Key_Right},
         .ignoreInTextField = true,
         .enabledPredicate = filmstripNavigable},
        {.key = CloseEditor_Apply,
         .title = tr("Apply"),
         .tooltip = tr("Apply Edits and return to Browser"),
         .hotkey = {Qt::Key_Return},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Apply edits and return to Browser"),
         .ignoreInTextField = true,
         .setButtonText = true,
         .enabledPredicate = hasImage,
         .runnablePredicate = isNotCropping,
         .action = actions::closeEditorApply},
        {.key = CloseEditor_Cancel,
         .title = tr("Close"),
         .tooltip = tr("Cancel Edits and return to Browser"),
         .hotkey = {Qt::Key_Escape},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Cancel edits and return to Browser"),
         .setButtonText = true,
         .enabledPredicate = hasImage,
         .runnablePredicate = isNotCropping,
         .action = actions::closeEditorCancel},
        {.key = DeactivateCrop_Apply,
         .hotkey = {Qt::Key_Return},
         .sheetGroup = hotkeyGroup::crop,
         .sheetDescription = tr("Apply crop"),
         .ignoreInTextField = true,
         .enabledPredicate = hasImage,
         .runnablePredicate = isCropping,
         .action = leaveCrop},
        {.key = DeactivateCrop_Cancel,
         .hotkey = {Qt::Key_Escape},
         .sheetGroup = hotkeyGroup::crop,
         .sheetDescription = tr("Cancel crop"),
         .ignoreInTextField = true,
         .enabledPredicate = hasImage,
         .runnablePredicate = isCropping,
         .action = [] { EditManager::instance().cancelCrop(); }},
    };
}

// The actions with a notice all answer bool, and false means that nothing was done, for instance
// copying without an active image. Keep to this when adding a notice, since a void action can't
// tell whether its message would be true.
std::vector<CommandDefinition> editCommands() {
    // Shared by two entries, one that starts from the active image and one that starts from the
    // image whose filmstrip menu was opened.
    const QString appliedToAll = tr("Edits applied to all Filmstrip Items");
    // Entries wrapped in with() work on what the menu was opened on, the others on the active
    // image or the selected snapshot. Several are enabled by inEditor alone, so their actions
    // check for themselves whether the image, preset or snapshot exists.
    return {
        {.key = tools::AddSnapshot,
         .title = tr("Add Snapshot"),
         .tooltip = tr("Add Snapshot"),
         .hotkey = {Qt::Key_S, {HotkeyModifier::Ctrl}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Save Snapshot"),
         .enabledPredicate = inEditor,
         .action = actions::addSnapshot,
         .notice = tr("Snapshot saved")},
        {.key = tools::ApplySnapshot,
         .title = tr("Apply"),
         .tooltip = tr("Apply Snapshot"),
         .enabledPredicate = inEditor,
         .action = with(&CommandArgs::snapshot, actions::applySnapshot)},
        {.key = tools::DeleteSnapshot_Selected,
         .title = tr("Delete selected Snapshot"),
         .tooltip = tr("Delete selected Snapshot"),
         .enabledPredicate = inEditor,
         .action = actions::deleteSelectedSnapshot},
        {.key = tools::DeleteSnapshot_Contextual,
         .title = tr("Delete"),
         .tooltip = tr("Delete Snapshot"),
         .enabledPredicate = inEditor,
         .action = with(&CommandArgs::snapshot, actions::deleteSnapshot)},
        {.key = tools::SaveEditsToSnapshot_Contextual,
         .title = tr("Save current Edits here"),
         .tooltip = tr("Save current Edits here"),
         .enabledPredicate = inEditor,
         .action = actions::saveEditsToSnapshot},
        {.key = clip::CopyCurrentEdits,
         .title = tr("Copy Edits"),
         .tooltip = tr("Copy Edits"),
         .hotkey = {Qt::Key_C, {HotkeyModifier::Ctrl, HotkeyModifier::Shift}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Copy edits"),
         .ignoreInTextField = true,
         .enabledPredicate = inEditor,
         .action = actions::copyCurrentEdits,
         .notice = tr("Edits copied")},
        {.key = clip::PasteToCurrentEdits,
         .title = tr("Paste Edits"),
         .tooltip = tr("Paste Edits"),
         .hotkey = {Qt::Key_V, {HotkeyModifier::Ctrl, HotkeyModifier::Shift}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Paste edits"),
         .ignoreInTextField = true,
         .enabledPredicate = canPaste,
         .action = actions::pasteToCurrentEdits,
         .notice = tr("Edits applied")},
        {.key = clip::ApplyCurrentToFilmstrip,
         .title = tr("Apply to Filmstrip"),
         .enabledPredicate = filmstripNavigable,
         .action = actions::applyCurrentToFilmstrip,
         .notice = appliedToAll},
        {.key = tools::SwitchLargeThumbnails,
         .title = tr("Large Thumbnails"),
         .tooltip = tr("Large Thumbnails"),
         .enabledPredicate = inEditor,
         .action = actions::toggleLargeThumbnails},
        {.key = tools::ApplyPresetToFilmstrip,
         .title = tr("Apply to Filmstrip"),
         .tooltip = tr("Apply Film Preset to all Filmstrip items"),
         .enabledPredicate = inEditor,
         .action = with(&CommandArgs::preset, actions::applyPresetToFilmstrip)},
        {.key = tools::ApplySnapshotToFilmstrip,
         .title = tr("Apply to Filmstrip"),
         .tooltip = tr("Apply Snapshot to all Filmstrip items"),
         .enabledPredicate = inEditor,
         .action = with(&CommandArgs::snapshot, actions::applySnapshotToFilmstrip)},
        // Only the filmstrip's menu runs these, whose entries are always enabled.
        {.key = strip::CopyEdits,
         .title = tr("Copy Edits"),
         .action = with(&CommandArgs::imageFile, actions::copyEditsOfFile),
         .notice = tr("Edits copied")},
        {.key = strip::PasteEdits,
         .title = tr("Paste Edits"),
         .action = with(&CommandArgs::imageFile, actions::pasteEditsToFile),
         .notice = tr("Edits pasted")},
        {.key = strip::ApplyEditsToFilmstrip,
         .title = tr("Apply to Filmstrip"),
         .action = with(&CommandArgs::imageFile, actions::applyEditsOfFileToFilmstrip),
         .notice = appliedToAll},
        {.key = strip::AddSnapshot,
         .title = tr("Add Snapshot"),
         .action = with(&CommandArgs::imageFile, actions::addSnapshotOfFile),
         .notice = tr("Snapshot saved")},
        {.key = strip::Export,
         .title = tr("Export"),
         .action = with(&CommandArgs::imageFile, exportFilmstripItem)},
    };
}

// Covers the strips around the preview and the export of open images.
std::vector<CommandDefinition> stripCommands() {
    // Hiding the inspector or the filmstrip stays enabled when it is already hidden: the actions
    // set flags to false, so a repetition changes nothing. Export All needs two open images on top
    // of canExport; with one, the plain export does the same work.
    return {
        {.key = view::HideInspector, .enabledPredicate = inEditor, .action = actions::hideInspector},
        {.key = view::HideFilmstrip, .enabledPredicate = inEditor, .action = actions::hideFilmstrip},
        {.key = view::SwitchFilmstrip,
         .tooltip = tr("Show/Hide Filmstrip"),
         .enabledPredicate = inEditor,
         .action = actions::toggleFilmstrip},
        {.key = view::SwitchUtilityPanel,
         .enabledPredicate = inEditor,
         .action = actions::toggleUtilityPanel},
        {.key = view::ShowStatusBar,
         .title = tr("Show Status Bar"),
         .hideWhenDisabled = true,
         .enabledPredicate = whileStatusBar(false),
         .action = actions::showEditorStatusBar},
        {.key = view::HideStatusBar,
         .title = tr("Hide Status Bar"),
         .hideWhenDisabled = true,
         .enabledPredicate = whileStatusBar(true),
         .action = actions::hideEditorStatusBar},
        {.key = BatchExport_CurrentEditorContext,
         .title = tr("Export"),
         .tooltip = tr("Export Image"),
         .hotkey = {Qt::Key_E, {HotkeyModifier::Ctrl}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Export image"),
         .setButtonText = true,
         .enabledPredicate = canExport,
         .action = exportCurrentEditorContext},
        {.key = BatchExport_AllEditorContexts,
         .title = tr("Export All"),
         .tooltip = tr("Export All"),
         .hotkey = {Qt::Key_E, {HotkeyModifier::Ctrl, HotkeyModifier::Shift}},
         .sheetGroup = hotkeyGroup::editor,
         .sheetDescription = tr("Export all Filmstrip images"),
         .hideWhenDisabled = true,
         .enabledPredicate = [] { return canExport() && EditManager::instance().contexts().size() > 1; },
         .action = exportAllEditorContexts},
    };
}
} // namespace

// Call it once for a manager: each call builds all the definitions again and adds them.
void commands::addEditorCommandsTo(CommandManager& manager) {
    // The list holds pointers to functions, so a new family must have the same signature to join
    // it. The definitions, and with them their tr() texts, are made during this loop and not when
    // a menu opens.
    for (auto* const family : {panelCommands, navigationCommands, editCommands, stripCommands})
        manager.add(family());
}
