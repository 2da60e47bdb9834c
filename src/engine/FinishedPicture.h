#pragma once

#include "edit/EditSettings.h"
#include "gpu/Device.h"

#include <functional>
#include <opencv2/core.hpp>
#include <string>

struct FinishedPicture {
    cv::Mat image;     ///< BGR in the default colour profile
    std::string fault; ///< tells the user what is wrong with it, though it can be shown; mostly empty
};

/// How a picture is finished.
struct Finish {
    /// Whether the edits crop the picture and give it the film look. Otherwise they only develop it.
    bool applyEdits = false;
    int filmDepth = CV_8U;                  ///< of a picture with the film look: CV_8U or CV_16U
    orvitone::CommandQueue queue = nullptr; ///< for the film look; without one it borrows its own
    std::function<bool()> isWanted = [] { return true; };
};

/// Decodes the whole file and makes of it what the editor shows. Throws an exception with the reason when
/// that fails; there is no image when `isWanted` has become false.
FinishedPicture makeFinishedPicture(const std::string& path, EditSettings edits, const Finish& finish);
