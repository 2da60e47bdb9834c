/*
 * Keeps a copy of the latest histogram and draws it anew on each paint. Rows 0 to 2 of the table
 * become coloured lines, row 3 a grey area beneath them.
 */
#include "ui/editor/HistogramWidget.h"

#include <QPainter>
#include <QPainterPath>
#include <cmath>

void HistogramWidget::setHistogram(const orvitone::Table2D& histogram) {
    m_histogram = histogram;
    update();
}

QPainterPath HistogramWidget::pathOf(std::size_t row) const {
    std::vector<float> values = m_histogram.get_row(row);
    QPainterPath path;
    // Too few values for a curve give an empty path, which draws nothing.
    if (values.size() <= 4)
        return path;
    orvitone::normalise_row(values, 1);
    // Both ends go to the base line, so the filled area has a flat bottom.
    values.front() = values.back() = 0;
    // The root lifts rare levels: a value of 0.25 reaches half the height.
    const auto point = [&](std::size_t i) {
        return QPointF(width() * static_cast<double>(i) / static_cast<double>(values.size() - 1),
                       height() * (1 - std::sqrt(values[i])));
    };
    path.moveTo(point(0));
    // Each value is a control point and the curve runs through the midpoints between neighbours,
    // which rounds the corners.
    for (std::size_t i = 1; i + 1 < values.size(); ++i)
        path.quadTo(point(i), (point(i) + point(i + 1)) / 2);
    path.lineTo(point(values.size() - 1));
    return path;
}

void HistogramWidget::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillRect(rect(), QColor(44, 44, 44));
    painter.fillPath(pathOf(3), QColor(74, 74, 74));
    std::size_t row = 0;
    for (const QColor color : {QColor(255, 71, 28, 200), QColor(0, 163, 42, 200), QColor(31, 129, 255, 200)})
        painter.strokePath(pathOf(row++), QPen(color, 1));
}
