/*
 * Starts the external profile installer and keeps the GUI responsive until it exits. Control
 * passes from the existence check to runHelper, which queues onHelperEnded on the main window to
 * reload the profiles, publish the state and tell the user the outcome. Exceptions on the way end
 * in the log, so callers of showProfileDownloadHelper need no handler of their own.
 */
#include "ui/dialogs/ProfileDownload.h"

#include "app/AppRuntime.h"
#include "app/Files.h"
#include "app/GuiWait.h"
#include "app/Host.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/UIStateService.h"
#include "film/Launcher.h"
#include "film/ProfileStorage.h"
#include "ui/dialogs/Dialogs.h"

#include <QWidget>

using orvitone::Error;

namespace {
void logHelperError(const std::string& text) {
    Logger::log(LogLevel::Error, LogCategory::CoreTools, "Profile installer error:", text);
}

// The flag, the reload and the publishing don't depend on the outcome; only the message does.
void onHelperEnded(bool successful) {
    AppRuntime::instance().clearProfilePromptFlag();
    host().reloadFilmProfiles();
    UIStateService::instance().publish();
    if (successful)
        UIStateService::instance().showNotification(
            QObject::tr("Film profiles are up to date").toStdString());
    else
        showErrorMessage(QObject::tr("The film profiles could not be updated.\n\nPlease check the free space "
                                     "and the permissions of:\n%1")
                             .arg(QString::fromStdString(orvitone::platform::storageRootFolder())));
}

void runHelper(const std::string& path) {
    orvitone::platform::Launcher launcher;
    if (const Error error = launcher.setPath(path)) {
        logHelperError(error.message());
        return;
    }
    launcher.setArguments({"-l", "desktop", "-t", appDisplayName(), "-p"});
    // Stays -1 if the run fails without calling back, and so counts as a failure below, where only
    // 0 means success.
    int exitCode = -1;
    launcher.setCallback([&](int, int code) { exitCode = code; });
    Error error;
    keepGuiAlive([&] { error = launcher.run(); });
    if (error)
        logHelperError(error.message());
    // The exit code is copied into the lambda, since this frame is gone when the queued call is
    // handled. With the main window as context, the call is dropped if the window is destroyed
    // first.
    QMetaObject::invokeMethod(
        UIStateService::instance().mainWindow(), [exitCode] { onHelperEnded(exitCode == 0); },
        Qt::QueuedConnection);
}
} // namespace

bool checkHelperExists(const std::string& path, const QString& displayName) {
    if (fileExists(path))
        return true;
    Logger::log(LogLevel::Error, LogCategory::CoreTools,
                "Helper bundle not found:", displayName.toStdString(), "at", path);
    showErrorMessage(QObject::tr("%1 was not found at the expected location.\n\nPlease reinstall the %2.")
                         .arg(displayName, QObject::tr("Orvitone Desktop")));
    return false;
}

void showProfileDownloadHelper() {
    try {
        const std::string path = profileDownloaderPath();
        if (checkHelperExists(path, QObject::tr("Profile installer")))
            runHelper(path);
    } catch (const std::exception& error) {
        logHelperError(error.what());
    } catch (...) {
        logHelperError("Undefined");
    }
}
