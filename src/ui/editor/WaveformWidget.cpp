/*
 * Keeps the last image and repaints with it; a null image leaves only the dark background.
 */
#include "ui/editor/WaveformWidget.h"

#include <QPainter>

void WaveformWidget::setImage(const QImage& image) {
    m_image = image;
    update();
}

void WaveformWidget::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.fillRect(rect(), QColor(44, 44, 44));
    if (!m_image.isNull())
        painter.drawImage(rect(), m_image, m_image.rect());
}
