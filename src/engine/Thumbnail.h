#pragma once

#include "edit/EditSettings.h"

#include <functional>
#include <memory>
#include <opencv2/core.hpp>
#include <optional>
#include <string>

/// A small picture of an image file, with the edits that are saved for it but not applied.
struct Thumbnail {
    cv::Mat image;                            ///< BGR, in the default colour profile
    std::pair<int32_t, int32_t> dimensions{}; ///< of the whole picture; 0, 0 when not known
    bool failed = false;
    std::string reason;                        ///< why, for the user; empty when that isn't known
    bool missing = false;                      ///< there is no such file
    std::shared_ptr<const EditSettings> edits; ///< null when there are none
    std::string editsId;                       ///< as the catalog gives it
};

struct ThumbnailRequest {
    std::string path;
    std::string slotId = {}; ///< when the image is one of a project
    cv::Size size = {};
    bool cover = false; ///< fills the size and loses what protrudes, else it fits into it
    /// Develop the file in place of those that are saved.
    std::optional<EditSettings> edits = {};
    /// Is the answer as long as its edits are those that are saved.
    Thumbnail known = {};
};

/// Reads or decodes it; camera RAW files leave a preview in the catalog, which is read the next time. Empty
/// with `failed` set when that can't be done, and nothing when `isWanted` has become false. Nothing throws.
std::optional<Thumbnail> loadThumbnail(const ThumbnailRequest& request,
                                       const std::function<bool()>& isWanted);
