/*
 * Carries out commands that don't depend on one workspace: preferences, updates, help, film
 * profiles and metadata. Most open a dialog; reloading the profiles also repairs the active
 * image's edits. The metadata command and its condition share lookedAtFile, so they agree on the
 * image.
 */
#include "commands/definitions/GlobalActions.h"

#include "app/Log.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandArgs.h"
#include "engine/EditManager.h"
#include "presets/CoreAssetsManager.h"
#include "states/Profiles.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/dialogs/HotkeySheetDialog.h"
#include "ui/dialogs/MetadataDialog.h"
#include "ui/dialogs/SettingsDialog.h"
#include "ui/dialogs/UpdateCheck.h"

#include <QDesktopServices>
#include <QUrl>

void actions::openPreferences() {
    // An available update takes the user straight to its page.
    showPreferences(UpdateCheckService::instance().isUpdateAvailable() ? SettingsPage::SoftwareUpdate
                                                                       : SettingsPage::FilmProfiles);
}

void actions::checkForUpdates() {
    UpdateCheckService::instance().check();
    showPreferences(SettingsPage::SoftwareUpdate);
}

void actions::showHotkeySheet() {
    showOnce<HotkeySheetDialog>();
}

bool actions::openOnlineManual() {
    const QUrl website(qEnvironmentVariable("ORVITONE_WEBSITE"));
    // An unset variable gives an empty address, which fails the https test. The leading slash
    // makes resolved() replace the whole path, so a website under /de/start still leads to
    // /manual. A failure to open it ends in the same warning.
    if (website.scheme() == u"https" && !website.host().isEmpty() &&
        QDesktopServices::openUrl(website.resolved(QUrl(QStringLiteral("/manual")))))
        return true;
    Logger::log(LogLevel::Warning, LogCategory::App,
                "The online manual can't be opened on the website:", website.toString().toStdString());
    UIStateService::instance().showNotification("The online manual is not available");
    return false;
}

bool actions::reloadFilmProfiles() {
    const CoreAssetsManager& assets = CoreAssetsManager::instance();
    if (!assets.hasFilmProfiles())
        return false;
    EditManager& manager = EditManager::instance();
    const EditSettings* const current = manager.currentEditSettings();
    // An empty caption means that the active image's profile isn't among the loaded ones; the
    // default then takes its place. Other open images aren't touched here.
    if (current && assets.filmProfileCaption(current->state.film.profile.id).empty()) {
        EditSettings settings = *current;
        settings.state.film.profile.id = orvitone::defaultFilmProfileId;
        settings.changeLevel = RENDER_STATE;
        manager.setEditSettings(settings, true, false);
    }
    UIStateService::instance().change([](UIState& ui) { ui.editor.presetsRefresh = true; });
    return true;
}

/// The file of the image that the user looks at; empty without one.
static std::string lookedAtFile() {
    EditManager& editor = EditManager::instance();
    if (editor.hasActiveRenderer())
        return editor.currentContext().path;
    const auto& selection = browserFoldersModel().usableSelection();
    // Two selected images give an empty path, just like none, since the dialog shows a single
    // file.
    return selection.size() == 1 ? BrowserSelection::makeItem(selection.front()).path : std::string();
}

bool actions::canShowMetadata() {
    return !lookedAtFile().empty();
}

bool actions::showMetadata() {
    const std::string file = lookedAtFile();
    if (file.empty())
        return false;
    const auto known = thumbnailCache().get(file);
    // On a cache miss the file itself is read, and unreadable dimensions become 0 by 0.
    const ImageInfo image =
        known ? *known
              : ImageInfo{readImageDimensions(file).value_or(std::pair(0, 0)), readExifSummary(file)};
    MetadataDialog(fileNameOf(file), image, UIStateService::instance().mainWindow()).exec();
    return true;
}
