#pragma once

#include "engine/Renderer.h"

#include <QPointF>
#include <QRectF>
#include <QSize>

/// Whether both can be sizes of one picture.
bool haveSameShape(cv::Size a, cv::Size b);

/// Where the canvas shows the picture: its point p lies at `offset + p * scale`. Points and sizes are those
/// of widgets; at a scale of 1 a pixel of the picture is a pixel of the screen.
class ViewTransform {
public:
    // Without both sizes there is nothing to fit.
    void setWidget(QSize size, float pixelRatio);
    /// In its pixels. The same picture in another resolution keeps its place and its size on the screen.
    void setPicture(cv::Size size);
    cv::Size pictureSize() const { return m_picture; }
    bool hasPicture() const { return !m_picture.empty(); }

    double scale() const { return m_scale; }
    QPointF offset() const { return m_offset; }
    /// Whether the picture follows the widget's size.
    bool fits() const { return m_fits; }
    bool showsFittedScale() const { return m_scale == m_fitScale; }
    void stopFitting() { m_fits = false; }

    void fit();
    void showActualSize();
    /// The same; the point of the picture at that place stays there.
    void showActualSizeAt(QPointF place);
    void pan(QPointF by);
    /// The point of the picture at the anchor stays there. False when the limits allow no change.
    bool zoomAt(double factor, QPointF anchor);
    /// The same, step by step: steps that come meanwhile add to it.
    bool animateZoomAt(double factor, QPointF anchor);
    /// One step; false when it was the last one.
    bool animate();
    bool isAnimated() const { return m_animated; }

    /// What the renderer has to know of the visible part.
    Viewport viewport() const;
    /// Where a part of the picture, given in its pixels, lies in the widget.
    QRectF placeOf(const QRectF& part) const;
    float pixelRatio() const { return m_ratio; }

private:
    QSizeF logicalSize() const;
    /// 0 without both sizes.
    double fittedScale() const;
    /// The limits leave room for the whole picture, however large or small it is.
    double withinLimits(double scale) const;
    void endAnimation() { m_animated = false; }

    QSize m_widget;
    cv::Size m_picture;
    float m_ratio = 1;
    double m_scale = 1;
    double m_fitScale = 1;
    QPointF m_offset;
    bool m_fits = false;

    bool m_animated = false;
    double m_targetScale = 1;
    QPointF m_targetOffset;
};
