/*
 * Fades a message in over a resting text, holds it, fades it out and returns to the resting text.
 * Signals chain the steps: the end of the fade-in starts the timer, its timeout starts the
 * fade-out, and the end of that calls rest(). With the default times a message lasts 300 + 1500 +
 * 400 = 2200 ms.
 */
#include "ui/ActionMessenger.h"

#include <QHBoxLayout>

ActionMessenger::ActionMessenger(QWidget* parent, int fadeInMs, int displayMs, int fadeOutMs,
                                 const QString& restingText)
    : QWidget(parent)
    , m_restingText(restingText)
    , m_label(new QLabel(restingText))
    , m_opacity(new QGraphicsOpacityEffect(m_label))
    , m_fadeIn(m_opacity, "opacity")
    , m_fadeOut(m_opacity, "opacity") {
    setAttribute(Qt::WA_StyledBackground);
    m_label->setTextFormat(Qt::PlainText);
    m_label->setGraphicsEffect(m_opacity);
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_label, 0, Qt::AlignCenter);

    m_fadeIn.setDuration(fadeInMs);
    m_fadeIn.setStartValue(0.0);
    m_fadeIn.setEndValue(1.0);
    m_fadeOut.setDuration(fadeOutMs);
    m_fadeOut.setStartValue(1.0);
    m_fadeOut.setEndValue(0.0);
    m_displayTimer.setSingleShot(true);
    m_displayTimer.setInterval(displayMs);
    connect(&m_fadeIn, &QPropertyAnimation::finished, &m_displayTimer, qOverload<>(&QTimer::start));
    connect(&m_displayTimer, &QTimer::timeout, &m_fadeOut, [this] { m_fadeOut.start(); });
    connect(&m_fadeOut, &QPropertyAnimation::finished, this, &ActionMessenger::rest);
    // A new QGraphicsOpacityEffect has an opacity of 0.7, which would dim the resting text.
    m_opacity->setOpacity(1);
}

void ActionMessenger::showMessage(const QString& text) {
    m_displayTimer.stop();
    // An animation stopped before its end emits no finished(), so rest() cannot overwrite the new
    // text.
    m_fadeOut.stop();
    m_label->setText(text);
    m_fadeIn.start();
}

void ActionMessenger::rest() {
    m_label->setText(m_restingText);
    // The fade-out leaves the opacity at 0, which would hide the resting text.
    m_opacity->setOpacity(1);
}
