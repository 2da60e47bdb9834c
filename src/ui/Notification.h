#pragma once

#include <QGraphicsOpacityEffect>
#include <QPropertyAnimation>
#include <QTimer>
#include <QWidget>

/// A short message near the top of its parent, which disappears by itself and is deleted then.
class Notification : public QWidget {
    Q_OBJECT

public:
    Notification(QWidget* parent, const QString& text);

    void showFor(int ms);

public Q_SLOTS:
    void fadeOut();
    void updatePosition();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    void fade(qreal from, qreal to);

    QGraphicsOpacityEffect* const m_opacity;
    QPropertyAnimation m_animation;
    QTimer m_displayTimer;
};
