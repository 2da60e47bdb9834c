#pragma once

#include <opencv2/core.hpp>
#include <string>
#include <vector>

// Raster images between files and matrices. Paths are UTF-8; what is read has continuous rows, and is empty
// when the file cannot be read or decoded.

/// Decodes with OpenCV's IMREAD flags.
cv::Mat imreadUnicode(const std::string& path, int flags);

/// Always CV_8UC3. Reduced by 2, 4 or 8, a JPEG decodes in a fraction of the time.
cv::Mat imreadBgr8(const std::string& path, int reduction = 1);

/// CV_16UC3 for files of 16 bits a sample, CV_8UC3 for all others.
cv::Mat imreadBgr8or16(const std::string& path);

/// CV_32FC4 in RGBA order, 0..1.
cv::Mat imreadRgbaFloat(const std::string& path);

/// Writes a CV_32FC4 RGBA image as the path's extension says. A bit depth of 16 counts for TIFF only, the
/// quality for JPEG only. A RAW file is never written over: its name gets the extension ".jpg".
bool save_image(const cv::Mat& image, const std::string& path, int quality, int bitDepth);

/// Encodes for the path's extension; an earlier file is replaced only by a complete new one.
bool encodeAndWriteImage(const std::string& path, const cv::Mat& image, const std::vector<int>& parameters);
