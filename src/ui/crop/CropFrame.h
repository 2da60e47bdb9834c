#pragma once

#include <QRectF>

// The frame of the crop editor and what the mouse does with it, in pixels of the widget.

/// The part of the view that the mouse holds.
struct CropZone {
    enum Part { Nothing, Edges, Inside, Outside };

    Part part = Nothing;
    // Of the edges: -1 is the left or the top one, 1 the right or the bottom one, 0 none.
    int x = 0;
    int y = 0;

    bool operator==(const CropZone&) const = default;
};

CropZone cropZoneAt(const QRectF& frame, QPointF place);

/// Moves the held edges. When symmetric, the opposite ones move the other way.
QRectF dragEdges(const QRectF& frame, CropZone held, QPointF way, bool symmetric);

/// No side becomes shorter than can be held; the top left corner stays.
QRectF withMinimumSize(QRectF frame);

/// Gives the frame a proportion of width to height. What lies opposite the held edges stays; the middle does
/// when symmetric.
QRectF withProportion(const QRectF& frame, double proportion, CropZone held, bool symmetric);

/// Cuts off what is outside of the image.
QRectF keptWithin(QRectF frame, const QRectF& image);
