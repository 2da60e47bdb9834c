/*
 * Checks the main window from outside: where it opens, what it publishes, how it closes, which
 * files it takes and which screen it shows, and finally a toast that removes itself. Placement and
 * workspace come from one UI state for the whole process, so the tests that go to the editor
 * return to the browser at their end. OpeningWindow swaps the callback that opens files for one
 * that records them, so nothing is really opened.
 */
#include "ui/MainWindow.h"
#include "app/UIStateService.h"
#include "support/LogCapture.h"
#include "support/UIState.h"
#include "ui/Notification.h"

#include <QApplication>
#include <QDropEvent>
#include <QMimeData>
#include <QPointer>
#include <QScreen>
#include <QTest>
#include <QWindow>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {
QRect inset() {
    return QGuiApplication::primaryScreen()->availableGeometry().adjusted(50, 50, -50, -50);
}
} // namespace

TEST(MainWindow, ComesBackWhereItWasIfThatIsOnTheScreen) {
    writableUiState().window = {};
    EXPECT_EQ(MainWindow().geometry(), inset());
    writableUiState().window = {100, 60, 1300, 700, 0};
    MainWindow window;
    EXPECT_EQ(window.geometry(), QRect(100, 60, 1300, 700));
    window.setGeometry(200, 80, 1250, 650);
    window.saveGeometry();
    EXPECT_EQ(MainWindow().geometry(), QRect(200, 80, 1250, 650));
    // Only x changes: a frame 1250 wide would now end at 3150, off the test's screen, so the
    // default inset is expected.
    writableUiState().window.x = 1900;
    EXPECT_EQ(MainWindow().geometry(), inset());
    // The rectangle is the one accepted above; only the last value differs, so the 9 alone causes
    // the fallback.
    writableUiState().window = {100, 60, 1300, 700, 9};
    EXPECT_EQ(MainWindow().geometry(), inset());
}

TEST(MainWindow, PublishesOnceItIsShownAndEndsTheProgramFromTheBrowser) {
    MainWindow window;
    window.show();
    window.initialize();
    EXPECT_EQ(window.windowTitle(), QStringLiteral("Orvitone Desktop - 1.1.0"));

    for (const char* const screen : {workspace::variants, workspace::browser}) {
        writableUiState().workspace = screen;
        window.show(); // the end of the program hides it
        // close() itself hides nothing. The end comes in the event loop, and without a request to
        // quit exec() wouldn't return, so the test would hang instead of failing.
        window.close();
        EXPECT_TRUE(window.isVisible());
        EXPECT_EQ(QApplication::exec(), 0);
    }
}

TEST(MainWindow, OnAnotherScreenPicturesGetThatScreensColours) {
    MainWindow window;
    window.initialize();
    const LogCapture log;
    std::string atPublication;
    // The log is read inside the callback, which proves the order: the reload was logged before
    // the subscriber heard of the new screen.
    const auto subscription = UIStateService::instance().displaySubject.subscribe(
        [&](const std::string& screen) { atPublication = screen + log.text(); });
    QScreen* const screen = QGuiApplication::primaryScreen();
    Q_EMIT window.windowHandle()->screenChanged(screen);
    EXPECT_THAT(atPublication, testing::StartsWith(screen->name().toStdString()));
    EXPECT_THAT(atPublication, testing::HasSubstr("Reloading display ICC profiles..."));
}

namespace {
/// What the window opens, from the system or by a drop.
struct OpeningWindow : MainWindow {
    OpeningWindow() {
        openFiles = [this](const std::vector<std::string>& files) { opened.push_back(files); };
        show();
        initialize();
    }
    /// Whether the window takes the files.
    bool drag(const QMimeData& files) {
        QDragEnterEvent enter({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
        // Cleared first, so that acceptance can only come from the window.
        enter.ignore();
        QCoreApplication::sendEvent(this, &enter);
        return enter.isAccepted();
    }
    std::vector<std::vector<std::string>> opened;
};
} // namespace

TEST(MainWindow, OpensTheImagesThatTheSystemHandsOverTogether) {
    OpeningWindow window;
    for (const char* path : {"/a.jpg", "/notes.txt", "/b.png"})
        window.queueFileOpen(path);
    // All three are queued before the event loop runs again. A single inner list shows that the
    // images were collected and opened in one call.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !window.opened.empty(); }));
    EXPECT_THAT(window.opened, ElementsAre(ElementsAre("/a.jpg", "/b.png")));
}

TEST(MainWindow, TakesOnlyLocalImagesThatAreDropped) {
    OpeningWindow window;
    QMimeData files;
    files.setUrls({QUrl(u"file:///notes.txt"_s), QUrl(u"https://example.org/c.jpg"_s)});
    EXPECT_FALSE(window.drag(files));
    // One local image is enough to take the mixed list; the drop then passes on that path alone.
    files.setUrls(files.urls() << QUrl(u"file:///a.jpg"_s));
    EXPECT_TRUE(window.drag(files));
    QDropEvent drop({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&window, &drop);
    EXPECT_THAT(window.opened, ElementsAre(ElementsAre("/a.jpg")));
    writableUiState().workspace = workspace::editor;
    EXPECT_FALSE(window.drag(files));
    writableUiState().workspace = workspace::browser;
}

TEST(MainWindow, ShowsTheScreenOfTheWorkspace) {
    MainWindow window;
    window.show();
    QPointer browser = new QWidget;
    QPointer editor = new QWidget;
    window.addScreen(browser, {workspace::browser, workspace::fullscreenPreview});
    window.addScreen(editor, {workspace::editor});
    window.initialize();
    const auto shown = [&] { return std::pair(browser->isVisible(), editor->isVisible()); };
    EXPECT_EQ(shown(), std::pair(true, false));
    UIStateService::instance().switchToEditor();
    EXPECT_EQ(shown(), std::pair(false, true));
    UIStateService::instance().switchToFullscreenPreview();
    EXPECT_EQ(shown(), std::pair(true, false));
    UIStateService::instance().switchToBrowser();
}

TEST(Notification, GoesByItself) {
    QWidget window;
    window.resize(1000, 600);
    window.show();
    QPointer toast(new Notification(&window, QStringLiteral("Edits copied")));
    toast->showFor(0);
    EXPECT_EQ(toast->pos(), QPoint((1000 - toast->width()) / 2, 100));
    // The pointer becomes null when the toast is deleted, which ends the loop.
    while (toast)
        QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_TRUE(window.findChildren<Notification*>().isEmpty());
}
