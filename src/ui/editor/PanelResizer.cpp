/*
 * Turns a mouse drag on a thin bar into a new fixed height or width for another widget. A press
 * records the place and the length, moves set the length from these two, and the release reports
 * the result. Subclasses say through bounded which lengths are allowed, and setTargetLength
 * applies it to every change.
 */
#include "ui/editor/PanelResizer.h"

#include "ui/kit/ImageCursor.h"

#include <QMouseEvent>
#include <QPainter>
#include <algorithm>

namespace {
constexpr int thickness = 5;
} // namespace

BasePanelResizer::BasePanelResizer(QWidget* target, Qt::Orientation resized, QWidget* parent)
    : QWidget(parent)
    , m_target(target)
    , m_vertical(resized == Qt::Vertical) {
    if (m_vertical) {
        setFixedHeight(thickness);
        setCursor(imageCursor("cursorResizeHeight", Qt::SplitVCursor));
    } else {
        setFixedWidth(thickness);
        setCursor(imageCursor("cursorResizeWidth", Qt::SplitHCursor));
    }
}

// Global places, since the bar itself moves along with the edge. The height is negated because the
// panel lies below the bar and grows when the mouse goes up: from y 600 to 570 is -570 + 600 = 30
// more.
int BasePanelResizer::placeOf(const QMouseEvent& event) const {
    const QPoint place = event.globalPosition().toPoint();
    return m_vertical ? -place.y() : place.x();
}

int BasePanelResizer::targetLength() const {
    return m_vertical ? m_target->height() : m_target->width();
}

void BasePanelResizer::setTargetLength(int length) {
    if (m_vertical)
        m_target->setFixedHeight(bounded(length));
    else
        m_target->setFixedWidth(bounded(length));
}

void BasePanelResizer::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton)
        return;
    m_dragging = true;
    m_pressPlace = placeOf(*event);
    m_pressLength = targetLength();
}

void BasePanelResizer::mouseMoveEvent(QMouseEvent* event) {
    // Counts from the press and not from the last move. So if the mouse goes past a limit and
    // comes back, the edge meets the cursor where it left it.
    if (m_dragging)
        setTargetLength(m_pressLength + placeOf(*event) - m_pressPlace);
}

void BasePanelResizer::mouseReleaseEvent(QMouseEvent* event) {
    // Clears the flag and tells whether there was a drag, so each drag is reported once. The
    // length is read from the widget and is thus the bounded one.
    if (event->button() == Qt::LeftButton && std::exchange(m_dragging, false))
        Q_EMIT resizeFinished(targetLength());
}

void BasePanelResizer::paintEvent(QPaintEvent*) {
    QRect grip({}, m_vertical ? QSize(30, 2) : QSize(2, 30));
    // Centres the grip: on a bar 250 wide and 5 high it starts at 110, 1.
    grip.moveTopLeft({(width() - grip.width()) / 2, (height() - grip.height()) / 2});
    QPainter painter(this);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(80, 80, 80, 120));
    painter.drawRoundedRect(grip, 1, 1);
}

PanelResizer::PanelResizer(QWidget* target, int minimumHeight, int maximumHeight, QWidget* parent)
    : BasePanelResizer(target, Qt::Vertical, parent)
    , m_minimum(minimumHeight)
    , m_maximum(maximumHeight) {}

// With limits of 117 and 200, 230 becomes 200 and 90 becomes 117.
int PanelResizer::bounded(int height) const {
    return std::max(m_minimum, std::min(m_maximum, height));
}

VerticalPanelResizer::VerticalPanelResizer(QWidget* target, int minimumWidth, int maximumWidth,
                                           double maximumShare, QWidget* parent)
    : BasePanelResizer(target, Qt::Horizontal, parent)
    , m_minimum(minimumWidth)
    , m_maximum(maximumWidth)
    , m_maximumShare(maximumShare) {}

// Needs a parent, whose present width sets the share. With a minimum of 250, a maximum of 600 and
// a share of 0.4, a parent of 1000 allows 400. In a parent of 500 the share is just 200, and the
// minimum wins.
int VerticalPanelResizer::bounded(int width) const {
    const int share = static_cast<int>(parentWidget()->width() * m_maximumShare);
    return std::max(m_minimum, std::min({m_maximum, share, width}));
}
