#include "commands/definitions/BrowserActions.h"

#include "app/Log.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"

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

std::string meantFolder(const CommandArgs& args) {
    return args.directory.value_or(uiState().browser.directory.current);
}
} // namespace

void actions::toggleBrowserFunctionPanel() {
    changePanels([](Panels& panels) {
        if (panels.function.empty())
            // Nothing is remembered when the last session ended with a hidden panel.
            panels.function = panels.lastFunction.empty() ? functionPage::folders : panels.lastFunction;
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
    SettingsStore::instance().saveSettings();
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
    SettingsStore::instance().saveSettings();
    return true;
}
