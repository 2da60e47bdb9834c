#pragma once

#include "commands/CommandArgs.h"

/// What the browser's commands do. The answer is whether there was something to do and all of it was done.
namespace actions {
// What the screen shows.
void toggleBrowserFunctionPanel();
void showFoldersPanel();
void showProjectsPanel();
void hideBrowserFunctionPanel();
void showBrowserStatusBar();
void hideBrowserStatusBar();
void toggleBrowserStatusBar();
void setSquareGrid();
void setProportionalGrid();
void toggleThumbnailInfo();
void toggleShowHiddenFolders();
void refreshBrowser();

// Of a folder, or without one the current one.
bool addToFavorites(const CommandArgs& args);
bool removeFromFavorites(const CommandArgs& args);

void setRating(int rating, const CommandArgs& args);
// Both open images in the editor; files from elsewhere show where they are when the editor is left.
bool editSelection(const CommandArgs& args);
void openFiles(const std::vector<std::string>& files);

// Projects, known by their ids.
bool createProject();
bool deleteSelectedProject();
bool deleteProject(const std::string& project);
bool editProject(const std::string& project);
} // namespace actions
