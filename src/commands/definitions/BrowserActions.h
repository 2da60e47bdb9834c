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

// Ratings and saved edits.
bool setRating(int rating, const CommandArgs& args);
/// Shows or hides the images with this rating.
void toggleRatingFilter(int rating);
/// Those of the first image.
bool copyEdits(const CommandArgs& args);
bool pasteEdits(const CommandArgs& args);
bool clearEdits(const CommandArgs& args);

// Both open images in the editor; files from elsewhere show where they are when the editor is left.
bool editSelection(const CommandArgs& args);
/// Of the image that was clicked.
bool showVariants(const CommandArgs& args);
void openFiles(const std::vector<std::string>& files);

// Projects, known by their ids.
bool createProject();
bool deleteSelectedProject();
bool deleteProject(const std::string& project);
bool cloneProject(const std::string& project);
bool renameProject(const std::string& project);
bool editProject(const std::string& project);

// Images of projects. Those that name a file act on the one that was clicked.
bool addSelectionToProject(const CommandArgs& args);
bool addSelectionToNewProject(const CommandArgs& args);
bool addFileToProject(const CommandArgs& args);
bool addFileToNewProject(const CommandArgs& args);
bool removeSelectionFromProject(const CommandArgs& args);
bool removeFileFromProject(const CommandArgs& args);
/// Asks for another file for the clicked slot, which keeps its edits.
bool relinkProjectImage(const CommandArgs& args);

/// Selects the file in its folder.
void revealInBrowser(const std::string& file);
/// Asks first if there are several files or some are in projects.
bool moveToBin(const CommandArgs& args);
} // namespace actions
