#include "ui/browser/ImageViewer.h"

#include <QGestureEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <algorithm>
#include <cmath>

ImageViewer::ImageViewer(QWidget* parent)
    : QWidget(parent) {
    setMouseTracking(true);
    grabGesture(Qt::PinchGesture);
}

void ImageViewer::setImage(std::vector<QImage> sizes) {
    m_sizes = std::move(sizes);
    fit();
}

void ImageViewer::fit() {
    m_fits = true;
    update();
    if (m_sizes.empty() || size().isEmpty())
        return;
    const QSizeF picture = pictureSize();
    m_fittingScale = m_scale = std::min(width() / picture.width(), height() / picture.height());
    const QSizeF shown = picture * m_scale;
    m_offset = QPointF(width() - shown.width(), height() - shown.height()) / 2;
}

void ImageViewer::zoomAt(QPointF place, double scale) {
    m_fits = false;
    scale = std::clamp(scale, 0.05, 20.0);
    m_offset = place - (place - m_offset) * (scale / m_scale);
    m_scale = scale;
    update();
}

void ImageViewer::move(QPointF distance) {
    m_offset += distance;
    update();
}

void ImageViewer::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton)
        return;
    m_dragPosition = event->position();
    setCursor(Qt::ClosedHandCursor);
}

void ImageViewer::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton)
        unsetCursor();
}

void ImageViewer::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton)
        move(event->position() - std::exchange(m_dragPosition, event->position()));
}

void ImageViewer::mouseDoubleClickEvent(QMouseEvent* event) {
    if (m_scale == m_fittingScale)
        zoomAt(event->position(), 1);
    else
        fit();
}

void ImageViewer::wheelEvent(QWheelEvent* event) {
    const bool mouseWheel = event->phase() == Qt::NoScrollPhase;
    if (mouseWheel || event->modifiers() & (Qt::ControlModifier | Qt::MetaModifier)) {
        zoomAt(event->position(), m_scale * std::pow(1.0015, event->angleDelta().y()));
        return;
    }
    const QPoint pixels = event->pixelDelta();
    move(pixels.isNull() ? event->angleDelta() / 8 : pixels);
}

void ImageViewer::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_Plus:
    case Qt::Key_Equal:
        return zoomAt(middle(), m_scale * 1.25);
    case Qt::Key_Minus:
    case Qt::Key_Underscore:
        return zoomAt(middle(), m_scale * 0.8);
    case Qt::Key_0:
        return fit();
    default:
        QWidget::keyPressEvent(event);
    }
}

bool ImageViewer::event(QEvent* event) {
    if (event->type() != QEvent::Gesture)
        return QWidget::event(event);
    auto* const gestures = static_cast<QGestureEvent*>(event);
    if (const auto* const pinch = static_cast<QPinchGesture*>(gestures->gesture(Qt::PinchGesture));
        pinch && pinch->state() != Qt::GestureCanceled)
        zoomAt(middle(), m_scale * pinch->scaleFactor());
    return true;
}

void ImageViewer::paintEvent(QPaintEvent*) {
    if (m_sizes.empty())
        return;
    // Much smaller than its source, fine detail would turn into noise.
    std::size_t size = 0;
    for (double scale = m_scale; scale <= 0.5 && size + 1 < m_sizes.size(); scale *= 2)
        ++size;
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(QRectF(m_offset, pictureSize() * m_scale), m_sizes[size]);
}

void ImageViewer::resizeEvent(QResizeEvent*) {
    if (m_fits)
        fit();
}
