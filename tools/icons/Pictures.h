#pragma once

#include "Sketch.h"

#include <vector>

/// An image of the application. It is painted at each scale up to `scales`; "@2x" and "@3x" are what Qt looks
/// for on dense displays.
struct Picture {
    QString name; // without ".png"
    int size;
    int scales;
    std::function<void(QPainter&)> paint;
};

/// Check boxes, slider handles, arrows, stars and cursors. The palette must outlive them.
std::vector<Picture> controlPictures(const Palette& palette);
