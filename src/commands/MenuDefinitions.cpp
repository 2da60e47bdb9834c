/*
 * Builds the lists of entries for the context menus and the main menus. What was clicked travels
 * to the commands in CommandArgs, copied into the entries that need it. Check marks and the states
 * set here are read once, when a builder is called, so a list should be made right before its menu
 * opens. Whatever title or state an entry leaves open, Menu takes from the command.
 */
#include "commands/MenuDefinitions.h"

#include "app/CommandKeys.h"
#include "app/Files.h"
#include "app/Paths.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "commands/Command.h"
#include "engine/EditManager.h"
#include "presets/PresetsManager.h"

#include <algorithm>

// One host for the whole program. Its functions are tested before use below: an entry whose
// function isn't set is hidden.
MenuHost& menuHost() {
    static MenuHost host;
    return host;
}

namespace menu_defs {
using commands::tr;

namespace {
// With no command, submenu or action, this falls through to the last branch of Menu::addEntries(),
// which makes the separator.
const MenuEntry separator;

bool editsCopied() {
    return EditManager::instance().hasCopiedSettings();
}

// Applying to the filmstrip needs a second image: with one open, 1 > 1 is false and the entry is
// grey.
bool severalOpen() {
    return EditManager::instance().contexts().size() > 1;
}

bool isFavorite(const std::string& directory) {
    // Entries are compared as they stand, so the directory has to be spelled as in the list.
    return std::ranges::count(uiState().browser.directory.favorites, directory) > 0;
}

/// A slot stands for an image only while a project is listed.
bool listsProject(const BrowserSelection& selection) {
    return selection.contextItem && selection.contextItem->slotId;
}

Entries ratings(const CommandArgs& args) {
    Entries entries;
    for (const char* const command :
         {ck::browser::grid::SetRating_1, ck::browser::grid::SetRating_2, ck::browser::grid::SetRating_3,
          ck::browser::grid::SetRating_4, ck::browser::grid::SetRating_5, ck::browser::grid::ResetRating})
        entries.push_back({.command = command, .args = args});
    return entries;
}

/// One entry for each project; none for an empty catalog, which leaves the menu out.
MenuEntry addToProjectMenu(const QString& title, const char* command, const BrowserSelection& selection) {
    Entries projects;
    // The project's id goes into the arguments, so one command serves all lines. Outside a project
    // each line is enabled; while project P is listed, only the line of P is grey.
    for (const ProjectListItem& project : catalogInstance().listProjects())
        projects.push_back({
            .command = command,
            .args = {.project = project.id, .selection = selection},
            // A single one would underline the letter behind it.
            .title = QString::fromStdString(project.name).replace(u'&', QStringLiteral("&&")),
            // Its own images can't be added once more.
            .enabled = !listsProject(selection) || uiState().browser.projects.selectedId != project.id,
        });
    // Asked before the list is moved away, as the fields below are filled in order and visible
    // comes after submenu. An entry with an empty submenu has to be hidden, or Menu would make a
    // separator of it.
    const bool any = !projects.empty();
    return {.submenu = std::move(projects), .title = title, .visible = any};
}

MenuEntry revealInFileManager(const std::string& path) {
    // The path is copied, since the action runs after this function has returned.
    return {.action = [path] { revealInExplorer(path); }, .title = tr("Reveal in Finder")};
}

MenuEntry revealInBrowser(const BrowserSelection& selection) {
    const auto& reveal = menuHost().revealInBrowser;
    // This also guards the action: a hidden entry never becomes a line, so neither an empty
    // function is called nor a missing context item read. The function and the item are copied
    // into the action, which thus doesn't depend on the selection passed in.
    const bool visible = reveal && listsProject(selection);
    return {.action = [reveal, item = selection.contextItem] { reveal(item->path); },
            .title = tr("Reveal in Browser"),
            .visible = visible};
}
} // namespace

Entries editorImageContextMenu() {
    // No arguments are passed, so the commands find the image themselves.
    return {
        {.command = ck::editor::tools::AddSnapshot},
        {.command = ck::editor::clip::CopyCurrentEdits},
        {.command = ck::editor::clip::PasteToCurrentEdits, .enabled = editsCopied()},
        {.command = ck::editor::clip::ApplyCurrentToFilmstrip, .enabled = severalOpen()},
        separator,
        {.command = ck::editor::BatchExport_CurrentEditorContext},
    };
}

Entries filmStripItemContextMenu(const std::string& imageFile) {
    const CommandArgs args{.imageFile = imageFile};
    // These carry the clicked image. An enabled set to true replaces the state that the command
    // has when the line is made, and holds until that state changes.
    return {
        {.command = ck::editor::strip::AddSnapshot, .args = args, .enabled = true},
        {.command = ck::editor::strip::CopyEdits, .args = args, .enabled = true},
        {.command = ck::editor::strip::PasteEdits, .args = args, .enabled = editsCopied()},
        {.command = ck::editor::strip::ApplyEditsToFilmstrip, .args = args, .enabled = severalOpen()},
        separator,
        {.command = ck::editor::strip::Export, .args = args, .enabled = true},
    };
}

Entries presetItemContextMenu(const std::string& presetId) {
    const CommandArgs args{.preset = presetId};
    const bool editable = PresetsManager::instance().isUserEditable(presetId);
    const bool exportable = PresetsManager::instance().isExportable(presetId);
    // Two separate questions: a preset that can be exported but not edited keeps its export line
    // while renaming, rewriting and deleting are grey.
    return {
        {.command = ck::editor::tools::ApplyPresetToFilmstrip, .args = args, .enabled = severalOpen()},
        {.command = ck::editor::tools::ExportPreset, .args = args, .enabled = exportable},
        {.command = ck::editor::tools::RenamePreset, .args = args, .enabled = editable},
        {.command = ck::editor::tools::RewritePreset, .args = args, .enabled = editable},
        {.command = ck::editor::tools::DeletePreset, .args = args, .enabled = editable},
    };
}

Entries snapshotItemContextMenu(const std::string& snapshotId) {
    const CommandArgs args{.snapshot = snapshotId};
    // Deleting sets no state of its own and follows the command.
    return {
        {.command = ck::editor::tools::ApplySnapshotToFilmstrip, .args = args, .enabled = severalOpen()},
        {.command = ck::editor::tools::DeleteSnapshot_Contextual, .args = args},
    };
}

Entries browserItemContextMenu(const BrowserSelection& selection) {
    // With three images selected, a click on one of them gives the menu for three; a click on a
    // fourth gives the single menu for that one, though the three stay selected. A lone selected
    // image gets the single menu too. BrowserSelection::targets() decides alike.
    return selection.contextSelected && selection.items.size() > 1 ? browserItemMultiContextMenu(selection)
                                                                   : browserItemSingleContextMenu(selection);
}

Entries browserItemSingleContextMenu(const BrowserSelection& selection) {
    using namespace ck::browser;
    const CommandArgs args{.selection = selection};
    // Without a context item this is one with an empty path, so that the lines below can read it
    // unchecked.
    const SelectionItem clicked = selection.contextItem.value_or(SelectionItem());
    // Decides which lines exist: removing and relinking only in a project, moving to the trash
    // only outside one.
    const bool inProject = listsProject(selection);
    // In a project these are the edits of the slot, not of the file. Without any, there is nothing
    // to copy or clear.
    const bool hasEdits = hasItemEditState(clicked);
    return {
        {.command = grid::Edit_Contextual, .args = args},
        {.command = grid::Variants_Contextual, .args = args},
        {.command = clip::Copy_Contextual, .args = args, .enabled = hasEdits},
        {.command = clip::Paste_Contextual, .args = args, .enabled = editsCopied()},
        {.command = grid::ClearEditHistory_Ctx, .args = args, .enabled = hasEdits},
        separator,
        {.command = BatchExport_BrowserSelection_OrContext,
         .args = args,
         .enabled = selection.contextItem.has_value()},
        separator,
        addToProjectMenu(tr("Add to Project"), catalog::Add_ContextFile_To_ContextProject, selection),
        {.command = catalog::Remove_ContextFiles_FromProject,
         .args = args,
         .visible = inProject,
         .enabled = true},
        {.command = catalog::Add_ContextFile_To_NewProject, .args = args},
        separator,
        {.submenu = ratings(args), .title = tr("Set Rating")},
        separator,
        {.command = grid::SelectAll},
        {.command = grid::InvertSelection},
        {.command = grid::RefreshBrowserImages},
        revealInFileManager(clicked.path),
        revealInBrowser(selection),
        {.command = catalog::Relink_ContextFile, .args = args, .visible = inProject},
        {.command = grid::MoveToTrash_Contextual, .args = args, .visible = !inProject},
    };
}

Entries browserItemMultiContextMenu(const BrowserSelection& selection) {
    using namespace ck::browser;
    const CommandArgs args{.selection = selection};
    const bool inProject = listsProject(selection);
    // The text is translated with %1 still in it, so one translation serves any number: with 3
    // selected, "Edit %1 Images" becomes "Edit 3 Images". The number is that of targets(), as this
    // menu is chosen only when the clicked image is among the selected ones.
    const auto counted = [&](const char* text) { return tr(text).arg(selection.items.size()); };
    // The titles replace those of the commands. Only pasting and the lines of the project submenu
    // get a state here. Revealing still concerns the clicked image alone.
    return {
        {.command = grid::Edit, .args = args, .title = counted("Edit %1 Images")},
        {.command = clip::Paste,
         .args = args,
         .title = counted("Paste Edits to %1 Images"),
         .enabled = editsCopied()},
        {.command = grid::ClearEditHistory, .args = args, .title = counted("Clear Edits for %1 Images")},
        separator,
        {.command = BatchExport_BrowserSelection_OrContext,
         .args = args,
         .title = counted("Export %1 Images")},
        separator,
        addToProjectMenu(counted("Add %1 Images to Project"), catalog::Add_SelectedFiles_To_ContextProject,
                         selection),
        {.command = catalog::Remove_SelectedFiles_FromProject,
         .args = args,
         .title = counted("Remove %1 Images from Project"),
         .visible = inProject},
        {.command = catalog::Add_SelectedFiles_To_NewProject,
         .args = args,
         .title = counted("Add %1 Images to New Project")},
        separator,
        {.submenu = ratings(args), .title = counted("Set Rating for %1 Images")},
        separator,
        {.command = grid::SelectAll},
        {.command = grid::InvertSelection},
        {.command = grid::RefreshBrowserImages},
        separator,
        {.command = grid::MoveToTrash_Contextual,
         .args = args,
         .title = counted("Move %1 Images to Bin"),
         .visible = !inProject},
        revealInBrowser(selection),
    };
}

Entries projectItemContextMenu(const std::string& projectId) {
    using namespace ck::browser;
    const CommandArgs args{.project = projectId};
    // An empty project has nothing to edit or export, but can still be renamed, duplicated or
    // deleted as far as the commands allow.
    const bool hasImages = catalogInstance().countProjectEntries(projectId) > 0;
    return {
        {.command = tools::EditProject, .args = args, .enabled = hasImages},
        {.command = BatchExport::Project_Contextual, .args = args, .enabled = hasImages},
        {.command = catalog::RenameProject_Contextual, .args = args},
        {.command = catalog::DuplicateProject_Contextual, .args = args},
        {.command = catalog::DeleteProject_Contextual, .args = args},
    };
}

Entries favDirContextMenu(const std::string& directory) {
    const CommandArgs args{.directory = directory};
    // Removal is offered without asking isFavorite(), so the directory should come from the list
    // of favorites.
    return {
        {.command = ck::browser::BatchExport::Tree_Directory, .args = args},
        {.command = ck::browser::tools::RemoveDirFromFavorites, .args = args},
        revealInFileManager(directory),
    };
}

Entries dirTreeContextMenu(const std::string& directory) {
    const CommandArgs args{.directory = directory};
    const bool favorite = isFavorite(directory);
    // Of adding and removing, exactly one is enabled at first. Refreshing and the switch for
    // hidden folders get no arguments, as they don't concern this directory alone.
    return {
        {.command = ck::browser::BatchExport::Tree_Directory, .args = args},
        {.command = ck::browser::tools::AddDirToFavorites, .args = args, .enabled = !favorite},
        {.command = ck::browser::tools::RemoveDirFromFavorites, .args = args, .enabled = favorite},
        {.command = ck::browser::grid::RefreshBrowserImages},
        {.command = ck::browser::tools::SwitchShowHiddenFolders,
         .checked = uiState().browser.directory.hiddenFolders},
        revealInFileManager(directory),
    };
}

Entries mainEditMenu() {
    return {{.command = ck::browser::grid::SelectAll}, {.command = ck::browser::grid::InvertSelection}};
}

Entries mainViewMenu() {
    const auto switchTooltips = [] {
        // Flips the value found at the time of the click, not the one that the check mark was made
        // from.
        UIStateService::instance().store([](UIState& ui) { ui.settings.tooltips = !ui.settings.tooltips; });
    };
    // Showing and hiding the status bar are listed side by side for Browser and editor; which of
    // them can be used is left to the commands' states. The switch for large thumbnails is tied to
    // the editor workspace here.
    return {
        {.command = ck::browser::grid::RefreshBrowserImages},
        {.command = ck::browser::grid::SetSquareGrid},
        {.command = ck::browser::grid::SetProportionalGrid},
        {.command = ck::browser::grid::ShowDescription, .checked = uiState().browser.grid.showInfo},
        {.command = ck::browser::view::ShowStatusBar},
        {.command = ck::browser::view::HideStatusBar},
        {.command = ck::editor::view::ShowStatusBar},
        {.command = ck::editor::view::HideStatusBar},
        {.command = ck::editor::tools::SwitchLargeThumbnails,
         .enabled = UIStateService::instance().isEditorWorkspace(),
         .checked = uiState().editor.tools.largeThumbnails},
        {.action = switchTooltips, .title = tr("Show Tooltips"), .checked = uiState().settings.tooltips},
        {.command = ck::global::ShowMetadata},
    };
}

Entries mainToolsMenu() {
    // On macOS Qt moves lines with these roles into the application menu; elsewhere they stay in
    // this one.
    return {
        {.command = ck::global::ShowSettings, .role = QAction::PreferencesRole},
        {.command = ck::global::ShowUpdateProfiles, .role = QAction::ApplicationSpecificRole},
        {.command = ck::global::CheckForUpdates, .role = QAction::ApplicationSpecificRole},
    };
}

Entries mainHelpMenu() {
    const auto& showVideo = menuHost().showVideoTutorial;
    // The tutorial needs both a function to show it and the file: without the function the line is
    // left out, as an empty action would make it a separator; without the file it is grey. The
    // file is looked for each time the list is built.
    return {
        {.command = ck::global::ShowHotkeys},
        {.command = ck::global::ShowQuickGuide},
        {.action = showVideo,
         .title = tr("Video Tutorial"),
         .visible = static_cast<bool>(showVideo),
         .enabled = fileExists(tutorialVideoPath())},
    };
}
} // namespace menu_defs
