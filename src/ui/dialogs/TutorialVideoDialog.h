#pragma once

#include "ui/kit/Slider.h"

#include <QAudioOutput>
#include <QDialog>
#include <QLabel>
#include <QMediaPlayer>
#include <QVideoWidget>

/// Plays a film with the most needful controls.
class TutorialVideoDialog : public QDialog {
    Q_OBJECT

public:
    TutorialVideoDialog(const QString& videoPath, QWidget* parent);

private:
    QWidget* makeControls();
    void connectPlayer();
    void showTime(qint64 position);

    QMediaPlayer* const m_player;
    QVideoWidget* const m_video;
    QPushButton* const m_pause;
    QPushButton* const m_replay;
    Slider* const m_position = new Slider;
    QLabel* const m_time;
    bool m_dragging = false;
};

/// Opens the video tutorial, or brings the open one to the front.
void showVideoTutorial();
