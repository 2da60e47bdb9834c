#include "ui/browser/FolderListTool.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"

#include <algorithm>

namespace {
bool isFavorite(const UIState::Browser::Directory& directory) {
    return std::ranges::count(directory.favorites, directory.current) > 0;
}
} // namespace

FolderListTool::FolderListTool(StylingCode place)
    : Tool(place, tr("Folders"), toolName::folderList) {
    header->onOffSwitch->hide();
    header->resetButton->hide();
    auto* const favorite = new IconButton("iconButton22", "likeButton");
    favorite->setObjectName(QStringLiteral("FavoriteFolderButton"));
    favorite->setCheckable(true);
    favorite->setToolTip(tr("Add/Remove selected folder to Favorites"));
    header->insertWidget(favorite);
    auto* const mode = new ButtonRowSwitch({{foldersMode::all, tr("All Folders").toStdString()},
                                            {foldersMode::favorites, tr("Favorites").toStdString()}},
                                           100, {});
    bodyLayout->addWidget(mode);

    connect(favorite, &QAbstractButton::clicked, this, [favorite](bool on) {
        using namespace ck::browser::tools;
        // Until the folder has become one, or the other way round.
        favorite->setChecked(!on);
        CommandManager::instance().execute(on ? AddDirToFavorites : RemoveDirFromFavorites);
    });
    connect(mode, &ButtonRowSwitch::valueChanged, this, [mode] {
        UIStateService::instance().change(
            [mode](UIState& ui) { ui.browser.directory.foldersMode = mode->value(); });
    });
    subscriptions += UIStateService::instance().follow(
        [](const UIState& ui) { return ui.browser.directory; },
        [favorite, mode](const UIState::Browser::Directory& directory) {
            favorite->setChecked(isFavorite(directory));
            mode->setValue(directory.foldersMode == foldersMode::favorites ? foldersMode::favorites
                                                                           : foldersMode::all);
        });
}
