/*
 * Works out what the mouse does to the crop frame, as functions on rectangles in widget pixels.
 * cropZoneAt() turns a place into the held zone, whose signs of -1, 0 and 1 then tell dragEdges()
 * and withProportion() which edges move and which stay. Nothing is kept between calls: a step
 * takes a rectangle and returns a changed one.
 */
#include "ui/crop/CropFrame.h"

#include <algorithm>
#include <array>

namespace {
constexpr double minSide = 20;
constexpr double cornerSide = 20;
constexpr double edgeThickness = 10;

double sideOf(double start, double end, int side) {
    return side < 0 ? start : side > 0 ? end : (start + end) / 2;
}

/// A square around a corner; along an edge, a strip between two of them.
QRectF handleOf(const QRectF& frame, CropZone zone) {
    const QPointF middle(sideOf(frame.left(), frame.right(), zone.x),
                         sideOf(frame.top(), frame.bottom(), zone.y));
    QSizeF size(cornerSide, cornerSide);
    if (zone.x == 0)
        size = {frame.width() - 2 * cornerSide, edgeThickness};
    else if (zone.y == 0)
        size = {edgeThickness, frame.height() - 2 * cornerSide};
    return {middle - QPointF(size.width(), size.height()) / 2, size};
}

// With one edge held, the length dragged decides the other one. With a corner or nothing held, the
// side that is too long is cut: 300 by 100 at 2:1 becomes 200 by 100.
QSizeF sizeOfProportion(double width, double height, double proportion, CropZone held) {
    width = std::max(minSide, width);
    height = std::max(minSide, height);
    const bool heightDecides = held.y != 0 && held.x == 0;
    const bool widthDecides = held.x != 0 && held.y == 0;
    if (heightDecides || (!widthDecides && width / height > proportion))
        width = proportion * height;
    else
        height = width / proportion;
    // Both sides grow by one factor, which keeps the proportion: 20 by 5 at 4:1 becomes 80 by 20.
    const double growth = std::max({1.0, minSide / width, minSide / height});
    return {width * growth, height * growth};
}
} // namespace

CropZone cropZoneAt(const QRectF& frame, QPointF place) {
    constexpr std::array<std::array<int, 2>, 8> handles{
        {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {0, -1}, {0, 1}, {-1, 0}, {1, 0}}};
    // The first hit counts. Edges are tried before the inside, since half of each handle lies
    // within the frame.
    for (const auto& [x, y] : handles)
        if (const CropZone zone{CropZone::Edges, x, y}; handleOf(frame, zone).contains(place))
            return zone;
    return {frame.contains(place) ? CropZone::Inside : CropZone::Outside};
}

QRectF dragEdges(const QRectF& frame, CropZone held, QPointF way, bool symmetric) {
    const auto shift = [=](int side, int heldSide, double distance) {
        return heldSide == side ? distance : symmetric && heldSide == -side ? -distance : 0;
    };
    return frame.adjusted(shift(-1, held.x, way.x()), shift(-1, held.y, way.y()), shift(1, held.x, way.x()),
                          shift(1, held.y, way.y()));
}

QRectF withMinimumSize(QRectF frame) {
    frame.setSize(frame.size().expandedTo({minSide, minSide}));
    return frame;
}

QRectF withProportion(const QRectF& frame, double proportion, CropZone held, bool symmetric) {
    const QSizeF size = sizeOfProportion(frame.width(), frame.height(), proportion, held);
    // Cleared only after the size is known, because that depends on the held edge. Without one,
    // startOf() centres.
    if (symmetric)
        held = {};
    const auto startOf = [](double start, double end, double length, int heldSide) {
        // With the left edge held, the right one is fixed: from 0 to 100, a length of 60 starts at
        // 40.
        const double fixed = sideOf(start, end, -heldSide);
        return heldSide < 0 ? fixed - length : heldSide > 0 ? fixed : fixed - length / 2;
    };
    return {{startOf(frame.left(), frame.right(), size.width(), held.x),
             startOf(frame.top(), frame.bottom(), size.height(), held.y)},
            size};
}

QRectF keptWithin(QRectF frame, const QRectF& image) {
    frame.setCoords(std::max(frame.left(), image.left()), std::max(frame.top(), image.top()),
                    std::min(frame.right(), image.right()), std::min(frame.bottom(), image.bottom()));
    return withMinimumSize(frame);
}
