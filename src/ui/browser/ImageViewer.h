#pragma once

#include <QImage>
#include <QWidget>
#include <vector>

/// Shows a picture fitted into the widget, or zoomed and moved with the mouse or a track pad.
class ImageViewer : public QWidget {
    Q_OBJECT

public:
    explicit ImageViewer(QWidget* parent = nullptr);

    /// The picture, and copies of it for smaller scales, each half as large as the one before.
    void setImage(std::vector<QImage> sizes);

protected:
    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void fit();
    /// The point of the picture at this place of the widget stays there.
    void zoomAt(QPointF place, double scale);
    void move(QPointF distance);
    QPointF middle() const { return QRectF(rect()).center(); }
    /// On the screen, at the scale 1.
    QSizeF pictureSize() const { return QSizeF(m_sizes.front().size()) / devicePixelRatioF(); }

    std::vector<QImage> m_sizes;
    double m_scale = 1; ///< pixels of the widget for one of the picture at its size on the screen
    double m_fittingScale = 1;
    QPointF m_offset; ///< of the picture's corner
    bool m_fits = true;
    QPointF m_dragPosition;
};
