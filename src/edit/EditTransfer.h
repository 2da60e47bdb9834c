#pragma once

#include "edit/EditSettings.h"

#include <cmath>
#include <utility>

/// Whether the frame has the image's own proportion, which is stored as its size. Such a frame has it in a
/// picture of that size, turned as the image is; one of a chosen proportion doesn't.
inline bool hasOriginalProportion(const CropSettings& crop) {
    double width = crop.proportion_x;
    double height = crop.proportion_y;
    if (width <= 0 || height <= 0)
        return false;
    const double proportion = width / height;
    const double angle = crop.rotation * M_PI / 180;
    const double along = std::abs(std::cos(angle));
    const double across = std::abs(std::sin(angle));
    if (across > along)
        std::swap(width, height);
    const double frame =
        crop.crop.w * (width * along + height * across) / (crop.crop.h * (width * across + height * along));
    return std::abs(frame / proportion - 1) < 0.01;
}

/// The edits of another image for this one. How a file is decoded and which colours it holds belongs to the
/// file: a RAW file is not developed as a JPEG is. So does its original proportion. Dust lies elsewhere on
/// each film.
inline EditSettings editsFor(const EditSettings& target, EditSettings edits) {
    edits.source = target.source;
    edits.state.film_damage.seed = target.state.film_damage.seed;
    edits.raw_mode = target.raw_mode;
    if (hasOriginalProportion(edits.crop))
        edits.crop.proportion_x = edits.crop.proportion_y = 0;
    edits.changeLevel = target.raw_mode == "none" ? CROP : RAW_PROCESS;
    return edits;
}
