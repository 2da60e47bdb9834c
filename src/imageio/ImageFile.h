#pragma once

#include <opencv2/core.hpp>
#include <string>

struct ImageMetadata;

// Raster images between files and matrices. Paths are UTF-8; what is read has continuous rows, and is empty
// when the file cannot be read or decoded.

/// Decodes with OpenCV's IMREAD flags.
cv::Mat imreadUnicode(const std::string& path, int flags);

/// Always CV_8UC3. Reduced by 2, 4 or 8, a JPEG decodes in a fraction of the time. `isDamaged` tells of a
/// picture of which a part is missing, `reason` why there is none, if that is known.
cv::Mat imreadBgr8(const std::string& path, int reduction = 1, bool* isDamaged = nullptr,
                   std::string* reason = nullptr);

/// CV_16UC3 for files of 16 bits a sample, CV_8UC3 for all others.
cv::Mat imreadBgr8or16(const std::string& path, bool* isDamaged = nullptr, std::string* reason = nullptr);

/// Writes a new file as the path's extension says, with the metadata if there is any, and returns its path.
/// Takes CV_32FC4 in RGBA order, and CV_8UC3 and CV_16UC3 in BGR order. A bit depth of 16 counts for TIFF
/// only, the quality for JPEG only. Nothing is written over: where there is such a file the name gets a
/// number, and a RAW file's name gets the extension ".jpg". Throws an exception with the reason when it
/// fails.
std::string save_image(const cv::Mat& image, const std::string& path, int quality, int bitDepth,
                       const ImageMetadata* metadata = nullptr);
