#pragma once

#include "commands/Menu.h"

/// What menus need of the folders below this one; the program fills it at start-up. An entry whose function
/// is missing isn't shown.
struct MenuHost {
    std::function<void(const std::string& imageFile)> revealInBrowser = {};
    std::function<void()> showVideoTutorial = {};
};
MenuHost& menuHost();

/// The entries of every menu, as they are at the moment.
namespace menu_defs {
using Entries = std::vector<MenuEntry>;

Entries editorImageContextMenu();
Entries filmStripItemContextMenu(const std::string& imageFile);
Entries presetItemContextMenu(const std::string& presetId);
Entries snapshotItemContextMenu(const std::string& snapshotId);

/// For the image that was clicked, or for all selected ones if it is one of them.
Entries browserItemContextMenu(const BrowserSelection& selection);
Entries browserItemSingleContextMenu(const BrowserSelection& selection);
Entries browserItemMultiContextMenu(const BrowserSelection& selection);
Entries projectItemContextMenu(const std::string& projectId);
Entries favDirContextMenu(const std::string& directory);
Entries dirTreeContextMenu(const std::string& directory);

Entries mainEditMenu();
Entries mainViewMenu();
Entries mainToolsMenu();
Entries mainHelpMenu();
} // namespace menu_defs
