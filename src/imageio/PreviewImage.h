#pragma once

#include "edit/EditSettings.h"

#include <cstdint>
#include <opencv2/core.hpp>
#include <optional>
#include <string>
#include <utility>

struct PreviewImage {
    cv::Mat image;                            ///< BGR; empty when nothing could be loaded
    std::pair<int32_t, int32_t> dimensions{}; ///< of the whole picture; 0, 0 when not known
    std::string profile;                      ///< description of the colour profile of the pixels
    bool failed = false;
    std::string reason;   ///< why, for the user; empty when that isn't known
    bool missing = false; ///< there is no such file
};

/// Loads the picture small: to fit into the box, or with `cover` to fill it, cut to its middle. Without
/// settings it takes those saved for the picture.
PreviewImage loadPreviewImage(const std::string& path, int width, int height, bool cover,
                              const EditSettings* settings);

/// The middle of the picture, scaled to fill the size. Throws std::invalid_argument for an empty picture or
/// size.
cv::Mat cropResizeCoverCrop(const cv::Mat& image, int width, int height);

/// Finds the edit settings saved for an image file. The catalog puts itself here; without it none are saved.
using SavedEditSettings = std::optional<EditSettings> (*)(const std::string& path);
void setSavedEditSettings(SavedEditSettings find);
