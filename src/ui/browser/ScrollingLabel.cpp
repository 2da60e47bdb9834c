#include "ui/browser/ScrollingLabel.h"

#include <QPainter>
#include <QStyle>

namespace {
constexpr int pauseMs = 480;
constexpr int stepMs = 30;
constexpr int spaceBehind = 8;
} // namespace

ScrollingLabel::ScrollingLabel(const QString& text)
    : QLabel(text) {
    setTextFormat(Qt::PlainText);
    connect(&m_timer, &QTimer::timeout, this, [this] {
        m_timer.setInterval(stepMs);
        if (++m_offset == overflow() + spaceBehind)
            m_timer.stop();
        update();
    });
}

void ScrollingLabel::startScrolling() {
    if (overflow() > 0)
        m_timer.start(pauseMs);
}

void ScrollingLabel::stopScrolling() {
    m_timer.stop();
    m_offset = 0;
    update();
}

void ScrollingLabel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    style()->drawItemText(&painter, rect().adjusted(-m_offset, 0, overflow() + spaceBehind, 0),
                          Qt::AlignLeft | Qt::AlignVCenter, palette(), isEnabled(), text(), foregroundRole());
}
