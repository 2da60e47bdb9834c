#include "app/AppRuntime.h"
#include "app/GuiWait.h"
#include "app/Paths.h"
#include "app/Platform.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "catalog/FsWatchService.h"
#include "commands/definitions/BrowserActions.h"
#include "commands/definitions/Commands.h"
#include "engine/EditManager.h"
#include "program/OrvitoneApp.h"
#include "program/ProgramHost.h"
#include "ui/MainWindow.h"
#include "ui/browser/BrowserWorkspace.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/dialogs/UpdateCheck.h"
#include "ui/editor/EditorWorkspace.h"
#include "ui/presets/VariantsWorkspace.h"

#include <QDir>
#include <QFileInfo>
#include <QMessageBox>
#include <QTimer>
#include <exiv2/exiv2.hpp>

namespace {
int fail(const QString& text) {
    QMessageBox message(QMessageBox::Critical, QStringLiteral("Orvitone"), text);
    message.setTextFormat(Qt::PlainText);
    message.exec();
    return 1;
}

/// What may wait until the window is there.
void armDeferredActions() {
    // Keys reach commands through the application object; only the fields that take nothing but a click hold
    // them.
    QTimer::singleShot(10, [] {
        for (QWidget* widget : QApplication::allWidgets())
            if (widget->focusPolicy() != Qt::ClickFocus)
                widget->setFocusPolicy(Qt::NoFocus);
        // The first button got the keyboard when the window opened.
        if (QWidget* focused = QApplication::focusWidget(); focused && focused->focusPolicy() == Qt::NoFocus)
            focused->clearFocus();
    });
    QTimer::singleShot(5000, [] {
        if (SettingsStore::instance().settings.system.checkForUpdatesAutomatically)
            UpdateCheckService::instance().checkIfDue();
    });
}

QString catalogProblem() {
    switch (catalogInstance().condition()) {
    case Catalog::Condition::Renewed:
        return QObject::tr("The catalog was damaged. A new one begins, with the ratings, edits and projects "
                           "that could still be read.\n\nThe damaged one is kept as \"catalog.db.bad\" in:");
    case Catalog::Condition::ReadOnly:
        return QObject::tr("The catalog can't be written. New ratings, edits and projects will not be saved."
                           "\n\nPlease check the free space and the permissions of:");
    case Catalog::Condition::Closed:
        return QObject::tr(
            "The catalog can't be opened. Ratings, edits and projects are missing, and new ones "
            "will not be saved.\n\nPlease check the free space and the permissions of:");
    default:
        return {};
    }
}

void tellDamagedCatalog() {
    showErrorMessage(
        QObject::tr(
            "The catalog is damaged. Some ratings, edits and projects can't be read, and new ones may "
            "not be saved.\n\nPlease close all windows of the program and start it again: it will "
            "begin a new catalog with all that can still be read. That needs free space in:") +
        u'\n' + QString::fromStdString(catalogDir()));
}

/// What the program was started with, as the desktop does it for "Open with".
std::vector<std::string> filesToOpen() {
    std::vector<std::string> files;
    for (const QString& argument : QCoreApplication::arguments().sliced(1))
        files.push_back(QDir::cleanPath(QFileInfo(argument).absoluteFilePath()).toStdString());
    return files;
}

void greet(MainWindow& window) {
    if (const QString problem = catalogProblem(); !problem.isEmpty())
        showErrorMessage(problem + u'\n' + QString::fromStdString(catalogDir()));
    catalogInstance().whenDamaged([] {
        QMetaObject::invokeMethod(
            qApp, [] { runAfterGuiWait(tellDamagedCatalog); }, Qt::QueuedConnection);
    });
    for (const std::string& file : filesToOpen())
        window.queueFileOpen(file);
}

void completeStart(MainWindow& window) {
    AppRuntime::instance().probeGpu();
    armDeferredActions();
    // Not when the window was closed meanwhile.
    QTimer::singleShot(0, &window, [&window] { greet(window); });
}

int runMainWindow() {
    // The start-up runs one of them already.
    commands::addAllCommandsTo(CommandManager::instance());
    AppRuntime::instance().initialize();
    // The first picture shown shall not wait for it.
    catalogInstance();
    FsWatchService::instance();

    MainWindow window;
    // Nobody needs to see the first layout.
    window.setWindowOpacity(0);
    window.show();
    window.addScreen(new BrowserWorkspace, {workspace::browser, workspace::fullscreenPreview});
    window.addScreen(new EditorWorkspace, {workspace::editor});
    window.addScreen(new VariantsWorkspace, {workspace::variants});
    window.openFiles = actions::openFiles;
    window.initialize();
    QCoreApplication::processEvents();
    window.setWindowOpacity(1);

    // Whoever opens an image is told once what its film look lacks.
    const Subscription opened = EditManager::instance().contextActivated.subscribe(
        [](int) { QTimer::singleShot(0, [] { showNoGpuDeviceMessage(); }); });

    // Within the event loop, so that closing the window meanwhile ends the program.
    QTimer::singleShot(0, &window, [&window] { completeStart(window); });
    return QApplication::exec();
}
} // namespace

int main(int argc, char** argv) {
    useLargePages(argv);
    // The toolkit's own choice plays nothing without plug-ins that few systems have.
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND"))
        qputenv("QT_MEDIA_BACKEND", "ffmpeg");
    Exiv2::XmpParser::initialize();
    std::atexit(Exiv2::XmpParser::terminate);

    // Services may ask it until the process ends.
    static ProgramHost programHost;
    setHost(&programHost);
    OrvitoneApp application(argc, argv);

    if (const auto missing = findMissingRequiredFiles(); !missing.empty()) {
        QString text = QStringLiteral("Required application files are missing.\n\n"
                                      "Please reinstall Orvitone Desktop.\n\nMissing:\n");
        for (const std::string& path : missing)
            text += QString::fromStdString(path) + u'\n';
        return fail(text);
    }
    loadApplicationFonts();
    // File dialogs follow it, the style sheets don't reach them.
    QApplication::setPalette(QPalette(QColor(42, 42, 42)));
    try {
        return runMainWindow();
    } catch (const std::exception& error) {
        return fail(QString::fromUtf8(error.what()));
    }
}
