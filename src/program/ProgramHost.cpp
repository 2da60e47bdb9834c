/*
 * Forwards the core's requests to the program's singletons and dialogs, and holds no state of its
 * own. Most calls pass straight through; the preset lookups replace ids that aren't listed, and
 * the wait for the GPU cache runs its work on another thread while the user interface goes on
 * handling events.
 */
#include "program/ProgramHost.h"

#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "commands/MenuDefinitions.h"
#include "commands/definitions/BrowserActions.h"
#include "engine/DeviceManager.h"
#include "engine/OrvitoneProcessor.h"
#include "engine/UndoHistory.h"
#include "presets/CoreAssetsManager.h"
#include "presets/PresetsManager.h"
#include "ui/Notification.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/dialogs/GpuCompileDialog.h"
#include "ui/dialogs/TutorialVideoDialog.h"

#include <QApplication>
#include <QEventLoop>
#include <QFutureWatcher>
#include <QtConcurrentRun>

// Constructing the host also fills two hooks of the menus, which are shared through menuHost() and
// not tied to this object.
ProgramHost::ProgramHost() {
    menuHost().revealInBrowser = actions::revealInBrowser;
    menuHost().showVideoTutorial = showVideoTutorial;
}

void ProgramHost::reloadFilmProfiles() {
    CoreAssetsManager::instance().reload();
}

bool ProgramHost::hasFilmProfiles() {
    return CoreAssetsManager::instance().hasFilmProfiles();
}

bool ProgramHost::hasSelectedDevice() {
    return DeviceManager::instance().hasSelectedDevice();
}

void ProgramHost::selectAutomatically() {
    DeviceManager::instance().selectAutomatically();
}

void ProgramHost::setDevice(const std::string& deviceId) {
    DeviceManager::instance().setDevice(deviceId);
}

int ProgramHost::probeMaxTexSize() {
    // The leading colons pick the free function; without them the method would call itself without
    // end.
    return ::probeMaxTexSize();
}

void ProgramHost::configureUndo(const UndoSettings& settings) {
    UndoHistory::instance().configure(settings);
}

void ProgramHost::execute(const std::string& commandKey) {
    CommandManager::instance().execute(commandKey);
}

// A negative index means that the id isn't listed; then the first entry's id is the answer, so the
// result can always be found in the table.
std::string ProgramHost::listedPresetSorting(const std::string& wanted) {
    return PresetsManager::instance().sortModeIndex(wanted) < 0 ? PresetsManager::sortModes[0].id : wanted;
}

std::string ProgramHost::listedPresetCategory(const std::string& wanted) {
    return PresetsManager::instance().categoryIndex(wanted) < 0 ? PresetsManager::categories[0].id : wanted;
}

void ProgramHost::waitForGpuCache(const std::function<void()>& work) {
    // A modal dialog would keep the window from being closed.
    QWidget* const window =
        QApplication::activeWindow() ? QApplication::activeWindow() : UIStateService::instance().mainWindow();
    GpuCompileDialog dialog(window);
    dialog.show();
    // While the main window is disabled, OrvitoneApp::route also keeps keys from the commands,
    // unless the fullscreen preview is open.
    if (window)
        window->setEnabled(false);

    QEventLoop loop;
    QFutureWatcher<void> watcher;
    // Connected before the future is set, so that even work that ends at once can't be missed: the
    // watcher reports through the event loop, which runs only from exec() on.
    QObject::connect(&watcher, &QFutureWatcher<void>::finished, &loop, &QEventLoop::quit);
    watcher.setFuture(QtConcurrent::run(work));
    loop.exec();
    // The window may have been closed: then the program ends as soon as the work does.
    dialog.hide();
    // An unfinished watcher means that something else ended the loop, such as the application
    // quitting.
    if (window && !watcher.isFinished())
        window->hide();
    // Blocks without handling events. The work may refer to locals of the caller, so this must not
    // return before it is done.
    watcher.waitForFinished();
    if (window)
        window->setEnabled(true);
}

void ProgramHost::showErrorMessage(const std::string& text) {
    ::showErrorMessage(QString::fromStdString(text));
}

bool ProgramHost::askFilmProfilesUpdate() {
    return ::askFilmProfilesUpdate();
}

void ProgramHost::showToast(const std::string& text, int durationMs) {
    // Without a main window the text is dropped.
    if (QWidget* window = UIStateService::instance().mainWindow())
        (new Notification(window, QString::fromStdString(text)))->showFor(durationMs);
}
