/*
 * Plays a short film made on the spot and follows the player through the dialog's button and time
 * label, then tries files that can't be played. Playback runs in real time, so the tests wait for
 * conditions with generous limits.
 */
#include "ui/dialogs/TutorialVideoDialog.h"

#include "support/TestData.h"

#include <QTest>
#include <opencv2/videoio.hpp>

namespace {
QString makeFilm(int seconds) {
    const std::string path = testDataDir() / "film.mp4";
    // At 10 frames a second, 2 seconds take 20 frames. The writer expects frames of exactly this
    // size; cv::Mat takes the height first.
    cv::VideoWriter film(path, cv::VideoWriter::fourcc('m', 'p', '4', 'v'), 10, {160, 90});
    EXPECT_TRUE(film.isOpened());
    for (int frame = 0; frame < seconds * 10; ++frame)
        film.write(cv::Mat(90, 160, CV_8UC3, cv::Scalar(8 * frame, 0, 255 - 8 * frame)));
    return QString::fromStdString(path);
}
} // namespace

TEST(TutorialVideoDialog, PlaysOnceAndRestsAtTheStart) {
    TutorialVideoDialog dialog(makeFilm(2), nullptr);
    dialog.show();
    auto& player = *dialog.findChild<QMediaPlayer*>();
    auto& pause = *dialog.findChild<QPushButton*>();
    const auto* const time = dialog.findChild<QLabel*>();
    int ends = 0;
    QObject::connect(&player, &QMediaPlayer::mediaStatusChanged,
                     [&](QMediaPlayer::MediaStatus status) { ends += status == QMediaPlayer::EndOfMedia; });
    // Waits until playback has really moved before it is paused.
    ASSERT_TRUE(QTest::qWaitFor([&] { return player.position() > 300; }, 20'000));
    EXPECT_EQ(pause.text(), QStringLiteral("Pause"));
    EXPECT_TRUE(time->text().endsWith(QStringLiteral(" / 0:02"))) << time->text().toStdString();
    pause.click();
    EXPECT_EQ(pause.text(), QStringLiteral("Play"));
    pause.click();

    // At its end the film goes back to the start, so both the end and position 0 have to be seen.
    ASSERT_TRUE(QTest::qWaitFor([&] { return ends > 0 && player.position() == 0; }, 20'000));
    // The player may report the end once more until it has moved, but not for ever.
    QTest::qWait(300);
    // If going back started the film again, the ends would go on adding up during the next wait.
    const int reported = ends;
    QTest::qWait(500);
    EXPECT_EQ(ends, reported);
    EXPECT_EQ(pause.text(), QStringLiteral("Play"));
    EXPECT_EQ(time->text(), QStringLiteral("0:00 / 0:02"));
}

TEST(TutorialVideoDialog, TellsWhyAFilmDoesNotPlay) {
    const std::string path = testDataDir() / "broken.mp4";
    writeFile(path, "no film");
    // A damaged file and a missing one both have to replace the time with a message.
    for (const std::string& file : {path, path + "missing"}) {
        TutorialVideoDialog dialog(QString::fromStdString(file), nullptr);
        const auto* const time = dialog.findChild<QLabel*>();
        EXPECT_TRUE(
            QTest::qWaitFor([&] { return !time->text().startsWith(QStringLiteral("0:00")); }, 20'000));
    }
}
