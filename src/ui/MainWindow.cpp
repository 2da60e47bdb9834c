/*
 * Runs the top-level window: it shows the screens that belong to the current workspace, keeps the
 * window's place between runs, and takes in files that are dropped on it or sent by the system.
 * Screens are added first; initialize then builds the menus, connects the signals and publishes
 * the state, which makes showScreens pick what is visible. Closing and opening by the system both
 * go through single-shot timers, so their work happens a little after the request. What may be
 * done often depends on the workspace, which is asked for at the moment of acting.
 */
#include "ui/MainWindow.h"

#include "app/CommandKeys.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"
#include "commands/MenuDefinitions.h"
#include "imageio/IccProfiles.h"
#include "imageio/ImageKinds.h"

#include <QCloseEvent>
#include <QGuiApplication>
#include <QMenuBar>
#include <QMimeData>
#include <QScreen>
#include <QVBoxLayout>
#include <QWindow>
#include <algorithm>

namespace {
constexpr int closeDelayMs = 100;
constexpr int openFilesDelayMs = 500;

// Links to the web and the like are passed over, and so are local files of a kind that can't be
// opened. The result may be empty.
std::vector<std::string> imagesOf(const QMimeData& data) {
    std::vector<std::string> paths;
    for (const QUrl& url : data.urls())
        if (url.isLocalFile())
            paths.push_back(url.toLocalFile().toStdString());
    return filterSupportedImageFiles(paths);
}
} // namespace

MainWindow::MainWindow() {
    for (auto& [timer, delay] :
         {std::pair{&m_closeRequestTimer, closeDelayMs}, {&m_openFilesTimer, openFilesDelayMs}}) {
        timer->setSingleShot(true);
        timer->setInterval(delay);
    }
    loadQss();
    setStyleSheet(appStyleSheet());
    setProperty("class", QStringLiteral("mainWindow"));
    setWindowTitle(QString::fromStdString(appDisplayName() + " - " + appVersionString()));
    setMinimumSize(1200, 600);
    setAcceptDrops(true);
    setCentralWidget(new QWidget);
    (new QVBoxLayout(centralWidget()))->setContentsMargins(0, 0, 0, 0);
    restoreGeometry();
}

MainWindow::~MainWindow() {
    Logger::log(LogLevel::Info, LogCategory::Window, "Destroyed window");
}

// The stored place is used only if its screen number still exists and the whole rectangle lies in
// that screen's available area. Otherwise the window gets the available area less 50 pixels on
// each side: 1920 x 1040 gives 1820 x 940.
void MainWindow::restoreGeometry() {
    const UIState::Window& stored = uiState().window;
    const QList<QScreen*> screens = QGuiApplication::screens();
    const bool screenExists = stored.screen >= 0 && stored.screen < screens.size();
    const QScreen* const screen = screenExists ? screens[stored.screen] : QGuiApplication::primaryScreen();
    const QRect available = screen->availableGeometry();
    const QRect wanted(stored.x, stored.y, stored.w, stored.h);
    setGeometry(screenExists && available.contains(wanted) ? wanted : available.adjusted(50, 50, -50, -50));
}

void MainWindow::saveGeometry() const {
    const QRect place = geometry();
    // When the window's centre lies on no screen, this is -1, which restoreGeometry takes as a
    // missing screen.
    const auto screen = QGuiApplication::screens().indexOf(QGuiApplication::screenAt(place.center()));
    UIStateService::instance().store([&](UIState& ui) {
        ui.window = {place.x(), place.y(), place.width(), place.height(), static_cast<int>(screen)};
    });
}

void MainWindow::initialize() {
    Logger::log(LogLevel::Info, LogCategory::Window, "Initialize");
    UIStateService::instance().setMainWindow(this);
    UIStateService::instance().store([](UIState& ui) { ui.editor.previewEdits = true; });
    buildMenuBar();
    connectControls();
    // After connectControls, so that the follower which shows the right screen is there when the
    // state goes out.
    UIStateService::instance().publish();
    Logger::log(LogLevel::Info, LogCategory::Window, "Initialized");
}

// The screens share one vertical layout. Hidden widgets take no room in it, so the one that is
// visible fills the window.
void MainWindow::addScreen(QWidget* screen, std::vector<std::string> workspaces) {
    centralWidget()->layout()->addWidget(screen);
    m_screens.push_back({screen, std::move(workspaces)});
}

void MainWindow::buildMenuBar() {
    addToMenuBar(menuBar(), tr("Edit"), menu_defs::mainEditMenu);
    addToMenuBar(menuBar(), tr("View"), menu_defs::mainViewMenu);
    addToMenuBar(menuBar(), tr("Tools"), menu_defs::mainToolsMenu);
    addToMenuBar(menuBar(), tr("Help"), menu_defs::mainHelpMenu);
}

// A screen may name several workspaces. One that doesn't name the current workspace is hidden.
void MainWindow::showScreens(const std::string& workspace) {
    for (const Screen& screen : m_screens)
        screen.widget->setVisible(std::ranges::count(screen.workspaces, workspace) > 0);
}

void MainWindow::connectControls() {
    connect(&m_closeRequestTimer, &QTimer::timeout, this, &MainWindow::closeOnRequest);
    connect(&m_openFilesTimer, &QTimer::timeout, this, &MainWindow::openQueuedFiles);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &MainWindow::onApplicationStateChanged);
    IccProfileManager::instance().reloadDisplayProfiles();
    winId(); // the window handle doesn't exist before
    connect(windowHandle(), &QWindow::screenChanged, this, &MainWindow::onScreenChanged);
    m_subscriptions += UIStateService::instance().follow([](const UIState& ui) { return ui.workspace; },
                                                         std::bind_front(&MainWindow::showScreens, this));
}

void MainWindow::showEvent(QShowEvent*) {
    UIStateService::instance().setReady();
    UIStateService::instance().publish();
}

// The window never closes by itself here. The event is refused, and closeOnRequest decides when
// the timer fires; a further request within the delay starts the wait anew.
void MainWindow::closeEvent(QCloseEvent* event) {
    m_closeRequestTimer.start();
    event->ignore();
}

// The browser and Variants end the program, through exit, since close would only lead back to
// closeEvent. In the editor the request becomes the command that closes the editor, and the window
// stays. In other workspaces nothing happens.
void MainWindow::closeOnRequest() {
    // There is nothing to save in Variants.
    if (UIStateService::instance().isBrowserWorkspace() || uiState().workspace == workspace::variants) {
        saveGeometry();
        Logger::log(LogLevel::Info, LogCategory::Window, "Close");
        QCoreApplication::exit(0);
    } else if (UIStateService::instance().isEditorWorkspace())
        CommandManager::instance().execute(ck::editor::CloseEditor_Cancel);
}

void MainWindow::queueFileOpen(const std::string& path) {
    m_pendingOpenFiles.push_back(path);
    // Starting a running timer sets it back. Files that come at 0, 300 and 700 ms are opened
    // together at 1200 ms.
    m_openFilesTimer.start();
}

void MainWindow::openQueuedFiles() {
    // The queue is emptied before the workspace is asked about, so files that come due outside the
    // browser are dropped and don't turn up later.
    const std::vector<std::string> files = filterSupportedImageFiles(std::exchange(m_pendingOpenFiles, {}));
    if (!files.empty() && UIStateService::instance().isBrowserWorkspace())
        openFiles(files);
}

void MainWindow::dragEnterEvent(QDragEnterEvent* event) {
    if (UIStateService::instance().isBrowserWorkspace() && !imagesOf(*event->mimeData()).empty())
        event->acceptProposedAction();
}

// Needs no check of its own: Qt sends a drop only after the drag was accepted, which
// dragEnterEvent does for at least one usable image in the browser.
void MainWindow::dropEvent(QDropEvent* event) {
    event->acceptProposedAction();
    openFiles(imagesOf(*event->mimeData()));
}

void MainWindow::onApplicationStateChanged(Qt::ApplicationState state) {
    // A key let go while another program has the keyboard isn't reported here. Without this reset,
    // a modifier or the view of the original could stay on after the switch.
    CommandManager::instance().setPressedModifiers({});
    UIStateService::instance().change([](UIState& ui) { ui.editor.showOriginal = false; });
    if (state != Qt::ApplicationActive)
        return;
    if (UIStateService::instance().isBrowserWorkspace())
        CommandManager::instance().execute(ck::browser::grid::RefreshBrowserImages);
    else
        browserFoldersModel().refreshVolumes();
}

void MainWindow::onScreenChanged(const QScreen* screen) {
    // Qt can report a null screen, for instance when the last one is unplugged.
    if (!screen)
        return;
    const std::string name = screen->name().toStdString();
    Logger::log(LogLevel::Info, LogCategory::Window, "Display changed to:", name);
    // Before the name is published, so that whoever converts a picture again on that news finds
    // the profiles reloaded.
    IccProfileManager::instance().reloadDisplayProfiles();
    UIStateService::instance().publishDisplayName(name);
}
