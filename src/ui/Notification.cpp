/*
 * Shows a short text over its parent: showFor fades it in and starts a timer, the timer calls
 * fadeOut, and the end of that fade closes the widget, which deletes it. Both fades share one
 * animation. While shown, it watches its parent and takes its place anew when the parent moves.
 */
#include "ui/Notification.h"

#include <QEvent>
#include <QLabel>
#include <QVBoxLayout>

Notification::Notification(QWidget* parent, const QString& text)
    : QWidget(parent, Qt::FramelessWindowHint)
    , m_opacity(new QGraphicsOpacityEffect(this))
    , m_animation(m_opacity, "opacity") {
    setAttribute(Qt::WA_TranslucentBackground);
    // Closing deletes the object, so it must be created with new and not be used after the fade.
    setAttribute(Qt::WA_DeleteOnClose);
    setStyleSheet(QStringLiteral("background-color: rgba(50, 50, 50, 200); color: white; "
                                 "border: 2px solid white; border-radius: 10px; padding: 10px; "
                                 "font: 12pt Roboto;"));
    setGraphicsEffect(m_opacity);

    auto* const label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    label->setAlignment(Qt::AlignCenter);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(label);

    m_animation.setDuration(300);
    m_animation.setEasingCurve(QEasingCurve::InOutQuad);
    m_displayTimer.setSingleShot(true);
    connect(&m_displayTimer, &QTimer::timeout, this, &Notification::fadeOut);
    resize(sizeHint());
    updatePosition();
}

void Notification::showFor(int ms) {
    resize(sizeHint());
    updatePosition();
    // Sets the opacity to 0 before show, so that the text doesn't flash up in full.
    fade(0, 1);
    show();
    m_displayTimer.start(ms);
}

void Notification::fadeOut() {
    // Connected only now, since the end of the fade-in would otherwise close the message as well.
    connect(&m_animation, &QPropertyAnimation::finished, this, &Notification::close);
    fade(1, 0);
}

void Notification::updatePosition() {
    // Centred across: 300 pixels wide in a parent of 1200, it stands at x = 450.
    if (parentWidget())
        move((parentWidget()->width() - width()) / 2, 100);
}

bool Notification::eventFilter(QObject* watched, QEvent* event) {
    if (watched == parent() && event->type() == QEvent::Move)
        updatePosition();
    return false;
}

void Notification::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (parent())
        parent()->installEventFilter(this);
}

void Notification::fade(qreal from, qreal to) {
    m_animation.stop();
    m_opacity->setOpacity(from);
    m_animation.setStartValue(from);
    m_animation.setEndValue(to);
    m_animation.start();
}
