#pragma once

#include <QImage>
#include <QWidget>

/// Stretches a scope's image over its whole surface.
class WaveformWidget final : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

    void setImage(const QImage& image);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QImage m_image;
};
