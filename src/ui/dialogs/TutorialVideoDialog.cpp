/*
 * Plays a local video above a bar with pause, replay, a position slider and a time label. The
 * player's signals drive the controls: its position moves slider and label, its state names the
 * pause button. The other way round, the slider and buttons only give orders to the player.
 * m_dragging keeps the two directions from fighting over the slider. The player counts in
 * milliseconds, the slider in seconds.
 */
#include "ui/dialogs/TutorialVideoDialog.h"

#include "app/Paths.h"
#include "app/StyleSheet.h"
#include "ui/dialogs/Dialogs.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QVBoxLayout>

namespace {
// Cuts off the part of a second: 125900 ms give 125 seconds and so "2:05".
QString timeText(qint64 milliseconds) {
    const qint64 seconds = milliseconds / 1000;
    return QStringLiteral("%1:%2").arg(seconds / 60).arg(seconds % 60, 2, 10, QLatin1Char('0'));
}
} // namespace

TutorialVideoDialog::TutorialVideoDialog(const QString& videoPath, QWidget* parent)
    : QDialog(parent)
    , m_player(new QMediaPlayer(this))
    , m_video(new QVideoWidget)
    , m_pause(new QPushButton(tr("Pause")))
    , m_replay(new QPushButton(tr("Replay")))
    , m_time(new QLabel) {
    setWindowTitle(tr("Quick Guide"));
    setWindowState(Qt::WindowMaximized);
    setStyleSheet(appStyleSheet());
    setProperty("utilityToolBody", true);
    m_video->setMinimumSize(320, 180);

    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_video, 1);
    layout->addWidget(makeControls());

    m_player->setAudioOutput(new QAudioOutput(this));
    m_player->setVideoOutput(m_video);
    // Connected before the source is set, so that no duration, state or error it brings is missed.
    connectPlayer();
    m_player->setSource(QUrl::fromLocalFile(videoPath));
    m_player->play();
}

QWidget* TutorialVideoDialog::makeControls() {
    // Stands in until the duration is known, so the range isn't empty.
    m_position->setRange(0, 1, 0, 0);
    m_time->setFixedWidth(100);
    m_time->setAlignment(Qt::AlignCenter);
    m_time->setTextFormat(Qt::PlainText);
    showTime(0);

    auto* const controls = new QWidget;
    auto* const layout = new QHBoxLayout(controls);
    layout->setContentsMargins(12, 6, 12, 10);
    layout->setSpacing(8);
    layout->addWidget(m_pause);
    layout->addWidget(m_replay);
    layout->addWidget(m_position, 1);
    layout->addWidget(m_time);

    const auto seek = [this](bool dragging) {
        // Set before the seek, since the position change it causes may reach showTime, which reads
        // the flag. Moving to 12.5 asks the player for 12500 ms.
        m_dragging = dragging;
        m_player->setPosition(static_cast<qint64>(m_position->value() * 1000));
    };
    connect(m_position, &Slider::sliderMoved, this, [seek] { seek(true); });
    connect(m_position, &Slider::sliderReleased, this, [seek] { seek(false); });
    connect(m_pause, &QPushButton::clicked, this, [this] {
        // Also starts the video again after its end, which leaves the player paused at the
        // beginning.
        m_player->playbackState() == QMediaPlayer::PlayingState ? m_player->pause() : m_player->play();
    });
    connect(m_replay, &QPushButton::clicked, this, [this] {
        m_player->setPosition(0);
        m_player->play();
    });
    return controls;
}

void TutorialVideoDialog::connectPlayer() {
    connect(m_player, &QMediaPlayer::durationChanged, this, [this](qint64 duration) {
        // A duration of 0 means that none is known, and would leave the slider without a range.
        if (duration > 0)
            m_position->setRange(0, static_cast<float>(duration) / 1000, 0, 0);
    });
    connect(m_player, &QMediaPlayer::positionChanged, this, &TutorialVideoDialog::showTime);
    connect(m_player, &QMediaPlayer::playbackStateChanged, this, [this](QMediaPlayer::PlaybackState state) {
        m_pause->setText(state == QMediaPlayer::PlayingState ? tr("Pause") : tr("Play"));
    });
    // Queued, since the player would report the end again and again if it were answered at once.
    connect(
        m_player, &QMediaPlayer::mediaStatusChanged, this,
        [this](QMediaPlayer::MediaStatus status) {
            if (status != QMediaPlayer::EndOfMedia)
                return;
            // Paused rather than left at the end, the player can take the new position, and the
            // button then reads "Play".
            m_player->pause();
            m_player->setPosition(0);
        },
        Qt::QueuedConnection);
    connect(m_player, &QMediaPlayer::errorOccurred, this, [this](QMediaPlayer::Error, const QString& text) {
        // Undoes the fixed width of 100, which suits times but would cut off an error message.
        m_time->setMinimumWidth(0);
        m_time->setMaximumWidth(QWIDGETSIZE_MAX);
        m_time->setText(text);
    });
}

void TutorialVideoDialog::showTime(qint64 position) {
    // While the user drags, the player's reports must not pull the slider from under the mouse;
    // the label still follows.
    if (!m_dragging)
        m_position->setValue(static_cast<float>(position) / 1000);
    m_time->setText(QStringLiteral("%1 / %2").arg(timeText(position), timeText(m_player->duration())));
}

void showVideoTutorial() {
    showOnce<TutorialVideoDialog>(QString::fromStdString(tutorialVideoPath()));
}
