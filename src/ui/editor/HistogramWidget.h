#pragma once

#include "gpu/Math.h"

#include <QWidget>

/// Draws how often each level occurs: luma as a grey area, the colours as lines above it.
class HistogramWidget final : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

    void setHistogram(const orvitone::Table2D& histogram);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QPainterPath pathOf(std::size_t row) const;

    orvitone::Table2D m_histogram{4, 256};
};
