#include "commands/definitions/GlobalActions.h"

#include "app/Log.h"
#include "engine/EditManager.h"
#include "presets/CoreAssetsManager.h"
#include "states/Profiles.h"
#include "ui/Dialogs.h"
#include "ui/HotkeySheetDialog.h"
#include "ui/SettingsDialog.h"
#include "ui/UpdateCheck.h"

#include <QDesktopServices>
#include <QUrl>

void actions::openPreferences() {
    UpdateCheckService& updates = UpdateCheckService::instance();
    const SettingsPage page =
        updates.isUpdateAvailable() ? SettingsPage::SoftwareUpdate : SettingsPage::FilmProfiles;
    updates.clearUpdateAvailable();
    showPreferences(page);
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
    if (website.scheme() == u"https" && !website.host().isEmpty())
        return QDesktopServices::openUrl(website.resolved(QUrl(QStringLiteral("/manual"))));
    Logger::log(LogLevel::Warning, LogCategory::App, "No address is known for the online manual");
    return false;
}

bool actions::reloadFilmProfiles() {
    const CoreAssetsManager& assets = CoreAssetsManager::instance();
    if (!assets.hasFilmProfiles())
        return false;
    EditManager& manager = EditManager::instance();
    const EditSettings* const current = manager.currentEditSettings();
    if (current && assets.filmProfileCaption(current->state.film.profile.id).empty()) {
        EditSettings settings = *current;
        settings.state.film.profile.id = orvitone::defaultFilmProfileId;
        settings.changeLevel = RENDER_STATE;
        manager.setEditSettings(settings, true, false);
    }
    UIStateService::instance().change([](UIState& ui) { ui.editor.presetsRefresh = true; });
    return true;
}
