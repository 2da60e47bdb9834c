#pragma once

#include <utility>
#include <vector>

/// The crop rectangle in fractions of the image.
struct CropParams {
    double x = 0;
    double y = 0;
    double w = 1;
    double h = 1;

    bool operator==(const CropParams&) const = default;
};

/// Where the image's corners go, in fractions of the image, clockwise from the top left.
struct PerspectiveParams {
    bool enabled = false;
    std::vector<std::pair<double, double>> points;

    bool operator==(const PerspectiveParams&) const = default;
};

/// The geometry of one image's edit.
struct CropSettings {
    bool enabled = false;
    double rotation = 0; ///< degrees
    bool expand = true;  ///< rotation enlarges the canvas to the rotated image's bounding box
    PerspectiveParams perspective;
    CropParams crop;
    float proportion_x = 0; ///< 0 in both: no fixed proportion
    float proportion_y = 0;

    // Not saved.
    int interpolation = 1;
    bool fromCropEditor = false;

    bool operator==(const CropSettings&) const = default;
};
