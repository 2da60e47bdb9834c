#include "ui/MainWindow.h"
#include "app/UIStateService.h"
#include "support/LogCapture.h"
#include "support/TestData.h"
#include "support/UIState.h"
#include "ui/Notification.h"

#include <QApplication>
#include <QPointer>
#include <QScreen>
#include <QTest>
#include <QWindow>
#include <gmock/gmock.h>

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
    writableUiState().window.x = 1900;
    EXPECT_EQ(MainWindow().geometry(), inset());
    writableUiState().window = {100, 60, 1300, 700, 9};
    EXPECT_EQ(MainWindow().geometry(), inset());
}

TEST(MainWindow, PublishesOnceItIsShownAndEndsTheProgramFromTheBrowser) {
    MainWindow window;
    window.show();
    window.initialize();
    EXPECT_EQ(window.windowTitle(), QStringLiteral("Orvitone Desktop - 1.1.0"));

    window.close();
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(QApplication::exec(), 0);
}

TEST(MainWindow, OnAnotherScreenPicturesGetThatScreensColours) {
    MainWindow window;
    window.initialize();
    const LogCapture log;
    std::string atPublication;
    const auto subscription = UIStateService::instance().displaySubject.subscribe(
        [&](const std::string& screen) { atPublication = screen + log.text(); });
    QScreen* const screen = QGuiApplication::primaryScreen();
    Q_EMIT window.windowHandle()->screenChanged(screen);
    EXPECT_THAT(atPublication, testing::StartsWith(screen->name().toStdString()));
    EXPECT_THAT(atPublication, testing::HasSubstr("Reloading display ICC profiles..."));
}

TEST(MainWindow, ShowsTheFileThatTheSystemOpens) {
    QImage photo(90, 60, QImage::Format_RGB32);
    photo.fill(QColor(200, 100, 50));
    const std::string path = testDataDir() / "opened.png";
    ASSERT_TRUE(photo.save(QString::fromStdString(path)));
    MainWindow window;
    window.show();
    window.initialize();
    window.queueFileOpen(path);
    const auto middle = [&] { return window.grab().toImage().pixelColor(window.rect().center()); };
    EXPECT_TRUE(QTest::qWaitFor([&] { return middle() == QColor(200, 100, 50); }));
}

TEST(Notification, GoesByItself) {
    QWidget window;
    window.resize(1000, 600);
    window.show();
    QPointer toast(new Notification(&window, QStringLiteral("Edits copied")));
    toast->showFor(0);
    EXPECT_EQ(toast->pos(), QPoint((1000 - toast->width()) / 2, 100));
    while (toast)
        QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_TRUE(window.findChildren<Notification*>().isEmpty());
}
