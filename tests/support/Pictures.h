#pragma once

#include "imageio/ImageMetadata.h"

#include <QByteArray>
#include <opencv2/core.hpp>
#include <string>

// Pictures and files that tests and benches make for themselves.

/// A smooth picture with a different course in each channel, so that turns, crops and swapped channels show.
cv::Mat gradient(cv::Size size, int type);

/// The largest difference between two samples; huge when size or type differ.
double difference(const cv::Mat& a, const cv::Mat& b);

/// Writes the picture into the test program's folder and returns the path.
std::string writePicture(const std::string& name, const cv::Mat& picture);

/// Puts metadata into a picture's file.
bool putMetadata(const std::string& path, const ImageMetadata& metadata);

/// Puts a colour profile into a picture's file.
void embedProfile(const std::string& path, const QByteArray& profile);

/// The encoded PNG, with its header changed to claim the given size.
std::string pngThatClaims(int width, int height);
std::string jpegThatClaims(int width, int height);

/// A camera RAW file (DNG, RGGB) of a smooth picture, whose as-shot multipliers are 2, 1 and 1.5. EXIF
/// orientation 6 means that it is shown turned to the right.
std::string dngFile(cv::Size size, int orientation = 1);
