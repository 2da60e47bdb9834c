#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/BrowserActions.h"
#include "commands/definitions/Commands.h"
#include "engine/EditManager.h"
#include "ui/export/BatchExport.h"

using namespace ck::browser;
using commands::tr;

namespace {
bool inBrowser() {
    return UIStateService::instance().isBrowserWorkspace();
}

bool inPreview() {
    return uiState().workspace == workspace::fullscreenPreview;
}

bool inBrowserOrPreview() {
    return inBrowser() || inPreview();
}

bool hasSelection() {
    return inBrowser() && !browserFoldersModel().usableSelection().empty();
}

std::function<bool()> whilePage(const char* page, bool shown) {
    return [=] { return inBrowser() && (uiState().browser.panels.function == page) == shown; };
}

std::function<bool()> whileStatusBar(bool shown) {
    return [=] { return inBrowser() && uiState().browser.panels.statusBar == shown; };
}

std::function<bool()> whileSquare(bool square) {
    return [=] { return inBrowser() && uiState().browser.grid.square == square; };
}

std::function<bool()> whileFavorites(bool shown) {
    return [=] {
        return inBrowser() && (uiState().browser.directory.foldersMode == foldersMode::favorites) == shown;
    };
}

bool canCopyEdits() {
    const std::vector<std::string>& selection = browserFoldersModel().usableSelection();
    return inBrowser() && selection.size() == 1 &&
           hasItemEditState(BrowserSelection::makeItem(selection.front()));
}

bool canPasteEdits() {
    return hasSelection() && EditManager::instance().hasCopiedSettings();
}

CommandAction withProject(bool (*action)(const std::string&)) {
    return [=](const CommandArgs& args) { return action(args.project.value_or("")); };
}

std::vector<CommandDefinition> listCommands() {
    return {
        {.key = view::FunctionPanel,
         .title = tr("Left Panel"),
         .tooltip = tr("Show/Hide Left Panel"),
         .enabledPredicate = inBrowser,
         .action = actions::toggleBrowserFunctionPanel},
        {.key = grid::SelectAll,
         .title = tr("Select All"),
         .tooltip = tr("Select All"),
         .hotkey = {Qt::Key_A, HotkeyModifier::Ctrl},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Select all images"),
         .ignoreInTextField = true,
         .enabledPredicate = inBrowser,
         .action = [] { browserFoldersModel().selectAll(); }},
        {.key = grid::InvertSelection,
         .title = tr("Invert Selection"),
         .tooltip = tr("Invert Selection"),
         .enabledPredicate = inBrowser,
         .action = [] { browserFoldersModel().invertSelection(); }},
        {.key = grid::RefreshBrowserImages,
         .title = tr("Refresh"),
         .tooltip = tr("Refresh"),
         .hotkey = {Qt::Key_R, HotkeyModifier::Ctrl},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Refresh folder contents"),
         .hideWhenDisabled = true,
         .enabledPredicate = inBrowser,
         .action = actions::refreshBrowser},
    };
}

std::vector<CommandDefinition> projectCommands() {
    return {
        {.key = catalog::AddProject,
         .title = tr("Add Project"),
         .tooltip = tr("Add Project"),
         .enabledPredicate = inBrowser,
         .action = actions::createProject},
        {.key = catalog::DeleteProject_Selected,
         .title = tr("Delete Project"),
         .tooltip = tr("Delete Project"),
         .enabledPredicate = inBrowser,
         .action = actions::deleteSelectedProject},
        {.key = catalog::DeleteProject_Contextual,
         .title = tr("Delete"),
         .tooltip = tr("Delete"),
         .enabledPredicate = inBrowser,
         .action = withProject(actions::deleteProject)},
        {.key = catalog::DuplicateProject_Contextual,
         .title = tr("Clone"),
         .tooltip = tr("Clone"),
         .enabledPredicate = inBrowser,
         .action = withProject(actions::cloneProject)},
        {.key = tools::AddDirToFavorites,
         .title = tr("Add to Favorites"),
         .tooltip = tr("Add to Favorites"),
         .enabledPredicate = whileFavorites(false),
         .action = actions::addToFavorites},
        {.key = tools::RemoveDirFromFavorites,
         .title = tr("Remove from Favorites"),
         .tooltip = tr("Remove from Favorites"),
         .enabledPredicate = whileFavorites(true),
         .action = actions::removeFromFavorites},
        {.key = tools::EditProject,
         .title = tr("Edit Project"),
         .tooltip = tr("Edit Project"),
         .enabledPredicate = inBrowser,
         .action = withProject(actions::editProject)},
        {.key = tools::SwitchShowHiddenFolders,
         .title = tr("Show Hidden Folders"),
         .tooltip = tr("Show Hidden Folders"),
         .enabledPredicate = [] { return true; },
         .action = actions::toggleShowHiddenFolders},
        {.key = catalog::RenameProject_Contextual,
         .title = tr("Rename"),
         .tooltip = tr("Rename"),
         .enabledPredicate = inBrowser,
         .action = withProject(actions::renameProject)},
        {.key = catalog::Add_SelectedFiles_To_ContextProject,
         .tooltip = tr("Add Selected Siles to Project"),
         .enabledPredicate = hasSelection,
         .action = actions::addSelectionToProject,
         .notice = tr("Image(s) added to Project")},
        {.key = catalog::Add_SelectedFiles_To_NewProject,
         .title = tr("Add %1 Images to New Project"),
         .enabledPredicate = hasSelection,
         .action = actions::addSelectionToNewProject},
        {.key = catalog::Add_ContextFile_To_ContextProject,
         .tooltip = tr("Project Name"),
         .enabledPredicate = inBrowser,
         .action = actions::addFileToProject,
         .notice = tr("Image(s) added to Project")},
        {.key = catalog::Add_ContextFile_To_NewProject,
         .title = tr("Add to New Project"),
         .enabledPredicate = inBrowser,
         .action = actions::addFileToNewProject},
        {.key = catalog::Remove_SelectedFiles_FromProject,
         .title = tr("Remove %1 Images from Project"),
         .enabledPredicate = inBrowser,
         .action = actions::removeSelectionFromProject},
        {.key = catalog::Remove_ContextFiles_FromProject,
         .title = tr("Remove from Project"),
         .enabledPredicate = inBrowser,
         .action = actions::removeFileFromProject},
        {.key = catalog::Relink_ContextFile,
         .title = tr("Relink Image"),
         .enabledPredicate = inBrowser,
         .action = actions::relinkProjectImage},
    };
}

std::vector<CommandDefinition> gridCommands() {
    return {
        {.key = grid::ShowEditHistory, .tooltip = tr("Show/Hide Edits"), .enabledPredicate = inBrowser},
        {.key = grid::ClearEditHistory,
         .title = tr("Clear Edits for %1 Images"),
         .enabledPredicate = hasSelection,
         .action = actions::clearEdits},
        {.key = grid::ClearEditHistory_Ctx,
         .title = tr("Clear Edits"),
         .enabledPredicate = inBrowser,
         .action = actions::clearEdits,
         .notice = tr("Edits cleared")},
        {.key = grid::Edit,
         .title = tr("Edit"),
         .tooltip = tr("Edit"),
         .enabledPredicate = hasSelection,
         .action = actions::editSelection},
        {.key = grid::Edit_Contextual,
         .title = tr("Edit"),
         .tooltip = tr("Edit"),
         .enabledPredicate = inBrowser,
         .action = actions::editSelection},
        {.key = grid::Variants_Contextual,
         .title = tr("Variants"),
         .tooltip = tr("Variants"),
         .enabledPredicate = inBrowser,
         .action = actions::showVariants},
        {.key = grid::SetSquareGrid,
         .title = tr("Square Grid"),
         .hideWhenDisabled = true,
         .enabledPredicate = whileSquare(false),
         .action = actions::setSquareGrid},
        {.key = grid::SetProportionalGrid,
         .title = tr("Proportional Grid"),
         .hideWhenDisabled = true,
         .enabledPredicate = whileSquare(true),
         .action = actions::setProportionalGrid},
        {.key = grid::ShowDescription,
         .title = tr("Show Thumbnail Info"),
         .enabledPredicate = inBrowser,
         .action = actions::toggleThumbnailInfo},
        {.key = grid::MoveToTrash_Contextual,
         .title = tr("Move to Bin"),
         .enabledPredicate = inBrowser,
         .action = actions::moveToBin},
    };
}

/// The keys 1 to 5, for which one line on the sheet stands, and then 0.
std::vector<CommandDefinition> ratingCommands() {
    std::vector<CommandDefinition> definitions;
    const auto add = [&](const auto& keys, ModifierSet modifiers, const QString& description,
                         const QString& resetDescription, bool (*predicate)(), auto act) {
        for (const int rating : {1, 2, 3, 4, 5, 0})
            definitions.push_back({.key = keys.at(static_cast<std::size_t>(rating)),
                                   .title = rating == 0 ? tr("Reset Rating") : QString(rating, QChar(0x2605)),
                                   .hotkey = {Qt::Key_0 + rating, modifiers},
                                   .sheetGroup = hotkeyGroup::rating,
                                   .sheetDescription = rating == 0   ? resetDescription
                                                       : rating == 1 ? description
                                                                     : QString(),
                                   .sheetKeys = rating == 1 ? tr("1–5") : QString(),
                                   .enabledPredicate = predicate,
                                   .action = [=](const CommandArgs& args) { return act(rating, args); }});
    };
    add(grid::SetRating, HotkeyModifier::Ctrl, tr("Set rating for selected image(s)"), tr("Reset rating"),
        inBrowserOrPreview, actions::setRating);
    add(grid::FilterRating, {HotkeyModifier::Ctrl, HotkeyModifier::Alt},
        tr("Show/hide images with the given rating"), tr("Reset rating filter"), inBrowser,
        [](int rating, const CommandArgs&) { actions::toggleRatingFilter(rating); });
    return definitions;
}

std::vector<CommandDefinition> clipCommands() {
    return {
        {.key = clip::Copy,
         .title = tr("Copy Edits"),
         .tooltip = tr("Copy Edits"),
         .hotkey = {Qt::Key_C, {HotkeyModifier::Ctrl, HotkeyModifier::Shift}},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Copy edits"),
         .ignoreInTextField = true,
         .enabledPredicate = canCopyEdits,
         .action = actions::copyEdits,
         .notice = tr("Edits copied")},
        {.key = clip::Paste,
         .title = tr("Paste Edits to %1 Images"),
         .tooltip = tr("Paste Edits"),
         .hotkey = {Qt::Key_V, {HotkeyModifier::Ctrl, HotkeyModifier::Shift}},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Paste edits to selected image(s)"),
         .ignoreInTextField = true,
         .enabledPredicate = canPasteEdits,
         .action = actions::pasteEdits,
         .notice = tr("Edits pasted")},
        {.key = clip::Copy_Contextual,
         .title = tr("Copy Edits"),
         .tooltip = tr("Copy Edits"),
         .ignoreInTextField = true,
         .enabledPredicate = inBrowser,
         .action = actions::copyEdits,
         .notice = tr("Edits copied")},
        {.key = clip::Paste_Contextual,
         .title = tr("Paste Edits"),
         .tooltip = tr("Paste Edits"),
         .ignoreInTextField = true,
         .enabledPredicate = inBrowser,
         .action = actions::pasteEdits,
         .notice = tr("Edits pasted")},
    };
}

std::vector<CommandDefinition> panelCommands() {
    return {
        {.key = grid::PreviewImage,
         .hotkey = {Qt::Key_Space},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Open fullscreen preview"),
         .ignoreInTextField = true,
         .enabledPredicate = inBrowser},
        {.key = view::ShowFoldersPanel,
         .title = tr("Folders"),
         .tooltip = tr("Show Folders panel"),
         .hotkey = {Qt::Key_Q},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Show/hide Folders panel"),
         .enabledPredicate = whilePage(functionPage::folders, false),
         .action = actions::showFoldersPanel},
        {.key = view::HideFoldersPanel,
         .hotkey = {Qt::Key_Q},
         .enabledPredicate = whilePage(functionPage::folders, true),
         .action = actions::hideBrowserFunctionPanel},
        {.key = view::ShowProjectsPanel,
         .title = tr("Projects"),
         .tooltip = tr("Show Projects Panel"),
         .hotkey = {Qt::Key_W},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Show/hide Projects panel"),
         .enabledPredicate = whilePage(functionPage::projects, false),
         .action = actions::showProjectsPanel},
        {.key = view::HideProjectsPanel,
         .hotkey = {Qt::Key_W},
         .enabledPredicate = whilePage(functionPage::projects, true),
         .action = actions::hideBrowserFunctionPanel},
        {.key = view::SwitchMaximizeClient,
         .hotkey = {Qt::Key_F},
         .sheetGroup = hotkeyGroup::browser,
         .sheetDescription = tr("Expand grid to full window"),
         .enabledPredicate = inBrowser,
         .action = actions::toggleBrowserFunctionPanel},
        {.key = view::ShowStatusBar,
         .title = tr("Show Status Bar"),
         .hideWhenDisabled = true,
         .enabledPredicate = whileStatusBar(false),
         .action = actions::showBrowserStatusBar},
        {.key = view::HideStatusBar,
         .title = tr("Hide Status Bar"),
         .hideWhenDisabled = true,
         .enabledPredicate = whileStatusBar(true),
         .action = actions::hideBrowserStatusBar},
        {.key = view::SwitchStatusBar,
         .hideWhenDisabled = true,
         .enabledPredicate = inBrowser,
         .action = actions::toggleBrowserStatusBar},
    };
}

/// The grid and the fullscreen preview react to them.
std::vector<CommandDefinition> keyCommands() {
    const auto keyCommand = [](const char* key, Hotkey hotkey, bool (*predicate)()) {
        return CommandDefinition{.key = key,
                                 .hotkey = hotkey,
                                 .ignoreInTextField = true,
                                 .initiallyEnabled = true,
                                 .enabledPredicate = predicate};
    };
    std::vector<CommandDefinition> definitions = {
        keyCommand(ck::fs_preview::ArrowUp, {Qt::Key_Up}, inPreview),
        keyCommand(ck::fs_preview::ArrowDown, {Qt::Key_Down}, inPreview),
        keyCommand(ck::fs_preview::ArrowLeft, {Qt::Key_Left}, inPreview),
        keyCommand(ck::fs_preview::ArrowRight, {Qt::Key_Right}, inPreview),
        keyCommand(grid::ArrowUp, {Qt::Key_Up}, inBrowser),
        keyCommand(grid::ArrowDown, {Qt::Key_Down}, inBrowser),
        keyCommand(grid::ArrowLeft, {Qt::Key_Left}, inBrowser),
        keyCommand(grid::ArrowRight, {Qt::Key_Right}, inBrowser),
        keyCommand(grid::Key_ArrowUpCmd, {Qt::Key_Up, HotkeyModifier::Ctrl}, inBrowser),
        keyCommand(grid::Key_ArrowDownCmd, {Qt::Key_Down, HotkeyModifier::Ctrl}, inBrowser),
        keyCommand(grid::Key_ArrowLeftCmd, {Qt::Key_Left, HotkeyModifier::Ctrl}, inBrowser),
        keyCommand(grid::Key_ArrowRightCmd, {Qt::Key_Right, HotkeyModifier::Ctrl}, inBrowser),
        keyCommand(grid::Key_Return, {Qt::Key_Return}, inBrowser),
    };
    const auto describe = [&](const char* key, const char* group, const QString& text, const QString& keys) {
        CommandDefinition& definition = *std::ranges::find(definitions, key, &CommandDefinition::key);
        definition.sheetGroup = group;
        definition.sheetDescription = text;
        definition.sheetKeys = keys;
    };
    describe(ck::fs_preview::ArrowLeft, hotkeyGroup::fullscreenPreview, tr("Previous / next image"),
             tr("← →"));
    describe(grid::ArrowUp, hotkeyGroup::browser, tr("Move selection"), tr("← ↑ ↓ →"));
    describe(grid::Key_Return, hotkeyGroup::browser, tr("Edit selected image(s)"), {});
    return definitions;
}
std::vector<CommandDefinition> exportCommands() {
    const QString title = tr("Export");
    return {
        {.key = BatchExport_BrowserSelection_OrContext,
         .title = title,
         .tooltip = title,
         .enabledPredicate = hasSelection,
         .action =
             [](const CommandArgs& args) { return exportBrowserSelection(BrowserSelection::ofArgs(args)); }},
        {.key = BatchExport::Tree_Directory,
         .title = title,
         .tooltip = title,
         .enabledPredicate = [] { return true; },
         .action =
             [](const CommandArgs& args) {
                 return exportFolder(args.directory.value_or(uiState().browser.directory.current));
             }},
        // Only the project's menu runs it, whose entry enables itself.
        {.key = BatchExport::Project_Contextual,
         .title = title,
         .tooltip = title,
         .action = withProject(exportProject)},
    };
}
} // namespace

void commands::addBrowserCommandsTo(CommandManager& manager) {
    for (const auto& family : {listCommands, projectCommands, gridCommands, ratingCommands, clipCommands,
                               panelCommands, keyCommands, exportCommands})
        manager.add(family());
}
