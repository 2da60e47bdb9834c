#include "commands/definitions/BrowserActions.h"

#include "app/Log.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"
#include "engine/EditManager.h"
#include "ui/Dialogs.h"

namespace {
using Panels = UIState::Browser::Panels;

template <class Edit>
void changePanels(Edit edit) {
    UIStateService::instance().change([&](UIState& ui) { edit(ui.browser.panels); });
}

/// The tiles are made anew.
template <class Edit>
void changeGrid(Edit edit) {
    UIStateService::instance().store([&](UIState& ui) { edit(ui.browser.grid); });
    browserFoldersModel().requestRescan(true);
    CommandManager::instance().refresh();
}

void openEditor(const std::vector<std::string>& files, const std::string& project,
                const std::vector<std::string>& slots) {
    UIStateService::instance().switchToEditor();
    EditManager::instance().initiateEdit(files, project, slots);
}

std::string meantFolder(const CommandArgs& args) {
    return args.directory.value_or(uiState().browser.directory.current);
}
} // namespace

void actions::toggleBrowserFunctionPanel() {
    changePanels([](Panels& panels) {
        if (panels.function.empty())
            panels.function = panels.lastFunction;
        else
            panels.lastFunction = std::exchange(panels.function, {});
    });
}

void actions::showFoldersPanel() {
    changePanels([](Panels& panels) { panels.function = panels.lastFunction = functionPage::folders; });
}

void actions::showProjectsPanel() {
    changePanels([](Panels& panels) { panels.function = panels.lastFunction = functionPage::projects; });
}

void actions::hideBrowserFunctionPanel() {
    changePanels([](Panels& panels) {
        const std::string hidden = std::exchange(panels.function, {});
        if (panels.lastFunction.empty())
            panels.lastFunction = hidden;
    });
}

void actions::showBrowserStatusBar() {
    changePanels([](Panels& panels) { panels.statusBar = true; });
}

void actions::hideBrowserStatusBar() {
    changePanels([](Panels& panels) { panels.statusBar = false; });
}

void actions::toggleBrowserStatusBar() {
    changePanels([](Panels& panels) { panels.statusBar = !panels.statusBar; });
}

void actions::setSquareGrid() {
    changeGrid([](UIState::Browser::Grid& grid) { grid.square = true; });
}

void actions::setProportionalGrid() {
    changeGrid([](UIState::Browser::Grid& grid) { grid.square = false; });
}

void actions::toggleThumbnailInfo() {
    changeGrid([](UIState::Browser::Grid& grid) { grid.showInfo = !grid.showInfo; });
}

void actions::toggleShowHiddenFolders() {
    UIStateService::instance().store(
        [](UIState& ui) { ui.browser.directory.hiddenFolders = !ui.browser.directory.hiddenFolders; });
    browserFoldersModel().requestRescan(true);
}

void actions::refreshBrowser() {
    browserFoldersModel().refreshVolumes();
    browserFoldersModel().requestRescan(false);
}

bool actions::addToFavorites(const CommandArgs& args) {
    if (uiState().browser.directory.foldersMode != foldersMode::all) {
        Logger::log(LogLevel::Error, LogCategory::Browser,
                    "Cannot add directory to favorites: not in all folders mode");
        return false;
    }
    UIStateService::instance().change(
        [&](UIState& ui) { ui.browser.directory.favorites.push_back(meantFolder(args)); });
    return true;
}

bool actions::removeFromFavorites(const CommandArgs& args) {
    const std::vector<std::string>& favorites = uiState().browser.directory.favorites;
    const auto found = std::ranges::find(favorites, meantFolder(args)) - favorites.begin();
    if (found == std::ssize(favorites))
        return false;
    UIStateService::instance().change([&](UIState& ui) {
        ui.browser.directory.favorites.erase(ui.browser.directory.favorites.begin() + found);
    });
    return true;
}

void actions::setRating(int rating, const CommandArgs& args) {
    BrowserFoldersModel& model = browserFoldersModel();
    for (const SelectionItem& item : BrowserSelection::ofArgs(args).targets())
        if (!item.path.empty()) {
            catalogInstance().setRating(catalogInstance().getOrCreateEntryId(item.path), rating);
            model.notifyRatingChanged(item.path);
        }
    model.updateStats();
}

bool actions::editSelection(const CommandArgs& args) {
    std::vector<std::string> files, slots;
    for (const SelectionItem& item : BrowserSelection::ofArgs(args).targets())
        if (!item.path.empty()) {
            files.push_back(item.path);
            if (item.slotId)
                slots.push_back(*item.slotId);
        }
    if (files.empty()) {
        showMessage(QObject::tr("No images where selected, nothing to edit"));
        return false;
    }
    if (files.size() == 1 && !fileExists(files.front())) {
        showMessage(QObject::tr("The image file does not exist. It can be moved or deleted."));
        return false;
    }
    openEditor(files, slots.empty() ? std::string() : uiState().browser.projects.selectedId, slots);
    return true;
}

void actions::openFiles(const std::vector<std::string>& files) {
    if (files.empty() || !UIStateService::instance().isBrowserWorkspace())
        return;
    const std::string folder = parentDirOf(files.front());
    UIStateService::instance().store([&](UIState& ui) {
        ui.browser.panels.function = functionPage::folders;
        ui.browser.directory.current = folder;
    });
    std::vector<std::string> selected;
    std::ranges::copy_if(files, std::back_inserter(selected),
                         [&](const std::string& file) { return parentDirOf(file) == folder; });
    browserFoldersModel().setSelection(std::move(selected));
    openEditor(files, {}, {});
}

bool actions::createProject() {
    const auto name = askText(QObject::tr("Create project"), QObject::tr("Enter a name for new project:"),
                              QObject::tr("New project name"));
    if (!name || catalogInstance().createProject(name->toStdString()).empty())
        return false;
    UIStateService::instance().publish();
    return true;
}

bool actions::deleteSelectedProject() {
    return deleteProject(uiState().browser.projects.selectedId);
}

bool actions::deleteProject(const std::string& project) {
    const auto found = catalogInstance().getProject(project);
    if (!found || !askConfirmation(QObject::tr("You are about to delete:\n\n%1\n\nDelete the project?")
                                       .arg(QString::fromStdString(found->name))))
        return false;
    const bool deleted = catalogInstance().deleteProject(project);
    browserFoldersModel().refreshListing();
    UIStateService::instance().publish();
    return deleted;
}

bool actions::editProject(const std::string& project) {
    std::vector<std::string> files, slots;
    for (const ProjectEntryRow& row : browserFoldersModel().filteredProjectRows(project)) {
        files.push_back(row.path);
        slots.push_back(row.project_entry_id);
    }
    if (!files.empty()) {
        openEditor(files, project, slots);
        return true;
    }
    showErrorMessage(catalogInstance().countProjectEntries(project) == 0
                         ? QObject::tr("Project is empty")
                         : QObject::tr("All project items are hidden by the current filters.\nClear filters "
                                       "in the Files / Projects panel to open them."));
    return false;
}
