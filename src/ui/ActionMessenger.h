/*
 * Declares a label widget whose text gives way to a timed message and then comes back.
 */
#pragma once

#include <QGraphicsOpacityEffect>
#include <QLabel>
#include <QPropertyAnimation>
#include <QTimer>

/// Shows a resting text, and for a while in its place a message.
class ActionMessenger final : public QWidget {
    Q_OBJECT

public:
    explicit ActionMessenger(QWidget* parent = nullptr, int fadeInMs = 300, int displayMs = 1500,
                             int fadeOutMs = 400,
                             const QString& restingText = tr("Welcome to Orvitone Desktop!"));

    void showMessage(const QString& text);

private:
    void rest();

    const QString m_restingText;
    // The constructor builds the effect on m_label and both animations on m_opacity, so these
    // members must stay declared in this order.
    QLabel* const m_label;
    QGraphicsOpacityEffect* const m_opacity;
    QPropertyAnimation m_fadeIn;
    QPropertyAnimation m_fadeOut;
    QTimer m_displayTimer;
};
