#pragma once

#include "edit/EditSettings.h"

#include <functional>
#include <opencv2/core.hpp>
#include <string>

/// A finished RAW image of which lists shall show a small picture.
struct RawPreviewJob {
    std::string path;
    EditSettings settings;
    std::string slotId;  ///< of a project's image, which gets the picture then
    std::string editsId; ///< of the saved edits, as the catalog gives it
    cv::Mat image;       ///< as developed, if that was done already
};

/// Puts the picture into the catalog, in the background, and then calls `stored` there.
void startRawPreview(RawPreviewJob job, std::function<void()> stored);

/// Puts a small picture into the catalog, unless the image has got other edits than those while it was
/// developed.
bool storeRawPreview(const std::string& path, const std::string& slotId, const std::string& editsId,
                     const cv::Mat& preview);

/// 8 bits a sample, and no more than 400 pixels at the shorter side.
cv::Mat makeRawPreview(const cv::Mat& image);
