/*
 * Keeps the scale and offset that map the picture to the widget, and derives from them what the
 * renderer draws. Sizes come in through setWidget() and setPicture(); fitting, zooming and panning
 * then change scale and offset. An animated zoom only sets a target, which repeated calls of
 * animate() approach, while direct changes of the view end the animation.
 */
#include "ui/editor/ViewTransform.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double minScale = 0.1;
constexpr double maxScale = 10;
/// What one step of the animation covers of the remaining way.
constexpr double animationShare = 0.3;

// The tolerance is relative, about one part in 10^12, so it works alike for small and large
// scales.
bool isSameScale(double a, double b) {
    return std::abs(a - b) * 1e12 <= std::min(std::abs(a), std::abs(b));
}
} // namespace

// Compares the proportions by cross products, without a division. 6000 x 4000 and 2999 x 2000
// differ by 4000, which is within 2 * 6000, so they match. An empty size matches nothing.
bool haveSameShape(cv::Size a, cv::Size b) {
    // RAW files lose up to a pixel in each direction when they are decoded at half size.
    const auto product = [](int x, int y) { return static_cast<double>(x) * y; };
    return !a.empty() && !b.empty() &&
           std::abs(product(a.width, b.height) - product(b.width, a.height)) <=
               2 * std::max({a.width, a.height, b.width, b.height});
}

void ViewTransform::setWidget(QSize size, float pixelRatio) {
    m_widget = size;
    m_ratio = pixelRatio;
}

void ViewTransform::setPicture(cv::Size size) {
    if (hasPicture() && haveSameShape(m_picture, size)) {
        // Going from 3000 to 6000 pixels in width gives a growth of 2, and a scale of 0.5 becomes
        // 0.25: both show 1500 points. The offsets are in widget points and stay valid.
        const double growth = static_cast<double>(size.width) / m_picture.width;
        m_scale /= growth;
        m_fitScale /= growth;
        m_targetScale /= growth;
    }
    m_picture = size;
}

QSizeF ViewTransform::logicalSize() const {
    return {std::trunc(static_cast<float>(m_picture.width) / m_ratio),
            std::trunc(static_cast<float>(m_picture.height) / m_ratio)};
}

double ViewTransform::fittedScale() const {
    const QSizeF size = logicalSize();
    return m_widget.isEmpty() || size.isEmpty()
               ? 0
               : std::min(m_widget.width() / size.width(), m_widget.height() / size.height());
}

// A fitted scale beyond the usual limits widens them: at 0.05 the lower limit is 0.05 instead of
// 0.1, so that zooming can still reach the whole picture.
double ViewTransform::withinLimits(double scale) const {
    const double fitted = fittedScale();
    return std::clamp(scale, std::min(minScale, fitted), std::max(maxScale, fitted));
}

void ViewTransform::fit() {
    const double scale = fittedScale();
    if (scale == 0)
        return;
    const QSizeF size = logicalSize();
    // Both get the identical value, since showsFittedScale() compares them exactly.
    m_scale = m_fitScale = scale;
    m_offset = {(m_widget.width() - std::round(size.width() * m_scale)) / 2,
                (m_widget.height() - std::round(size.height() * m_scale)) / 2};
    m_fits = true;
    endAnimation();
}

void ViewTransform::showActualSize() {
    m_fits = false;
    m_scale = 1;
    endAnimation();
}

void ViewTransform::showActualSizeAt(QPointF place) {
    // The point has to be found with the old scale. With place 300, offset 100 and scale 0.5 it is
    // 400; the new offset of -100 puts it at 300 again.
    const QPointF point = (place - m_offset) / m_scale;
    showActualSize();
    m_offset = place - point;
}

void ViewTransform::pan(QPointF by) {
    m_offset += by;
    endAnimation();
}

bool ViewTransform::zoomAt(double factor, QPointF anchor) {
    const double scale = withinLimits(m_scale * factor);
    if (isSameScale(scale, m_scale))
        return false;
    m_fits = false;
    m_offset = anchor - (anchor - m_offset) / m_scale * scale;
    m_scale = scale;
    endAnimation();
    return true;
}

bool ViewTransform::animateZoomAt(double factor, QPointF anchor) {
    // A new animation starts from what is shown, a running one goes on from its target. Two quick
    // steps of 1.1 from scale 1 thus aim at 1.21, wherever the animation stands.
    if (!m_animated) {
        m_targetScale = m_scale;
        m_targetOffset = m_offset;
    }
    const double scale = withinLimits(m_targetScale * factor);
    if (isSameScale(scale, m_targetScale))
        return false;
    m_fits = false;
    m_targetOffset = anchor - (anchor - m_targetOffset) / m_targetScale * scale;
    m_targetScale = scale;
    m_animated = true;
    return true;
}

bool ViewTransform::animate() {
    const double scaleWay = m_targetScale - m_scale;
    const QPointF way = m_targetOffset - m_offset;
    // Steps of 30% would never quite arrive: from 1 towards 2 they give 1.3, 1.51, 1.657. Once the
    // rest is below 0.05% of the scale and half a point, the target is taken exactly.
    if (std::abs(scaleWay) < m_targetScale * 0.0005 && std::abs(way.x()) < 0.5 && std::abs(way.y()) < 0.5) {
        m_scale = m_targetScale;
        m_offset = m_targetOffset;
        m_animated = false;
    } else {
        m_scale += animationShare * scaleWay;
        m_offset += animationShare * way;
    }
    return m_animated;
}

Viewport ViewTransform::viewport() const {
    const QSizeF size = logicalSize();
    // The widget's area in points of the picture, cut to the picture: an offset of -100 at scale
    // 0.5 starts at point 200.
    const QRectF visible = QRectF(-m_offset / m_scale, QSizeF(m_widget) / m_scale) & QRectF({}, size);
    const double ratio = m_ratio;
    const QRectF part(visible.topLeft() * ratio, visible.size() * ratio);
    const auto deviceLength = [&](int widget, double length) {
        // Points on the widget become screen pixels: 1000 visible points at scale 0.5 cover 500,
        // and at a ratio of 2 that is 1000 pixels.
        return static_cast<int>(std::lrint(std::min<double>(widget, length * m_scale) * ratio));
    };
    return {
        m_picture,
        {static_cast<int>(part.x()), static_cast<int>(part.y()), static_cast<int>(part.width()),
         static_cast<int>(part.height())},
        {static_cast<float>(part.x() / m_picture.width), static_cast<float>(part.y() / m_picture.height),
         static_cast<float>(part.width() / m_picture.width),
         static_cast<float>(part.height() / m_picture.height)},
        {deviceLength(m_widget.width(), visible.width()), deviceLength(m_widget.height(), visible.height())},
        static_cast<float>(m_scale)};
}

QRectF ViewTransform::placeOf(const QRectF& part) const {
    // The part is in pixels and the offset in points, hence the division: at ratio 2 and scale 1,
    // pixel 200 lies 100 points from the offset.
    const double scale = m_scale / m_ratio;
    return {m_offset + part.topLeft() * scale, part.size() * scale};
}
