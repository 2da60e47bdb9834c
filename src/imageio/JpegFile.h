#pragma once

#include "imageio/ImageMetadata.h"

#include <QByteArray>
#include <opencv2/core.hpp>

bool isJpeg(const QByteArray& file);

/// In BGR, upright, and reduced by 1, 2, 4 or 8; empty when the file can't be decoded. `isDamaged` tells
/// whether a part of the picture is missing.
cv::Mat decodeJpeg(const QByteArray& file, int reduction, bool* isDamaged = nullptr);

/// Takes BGR of 8 bits, and the file's metadata if there is any. From a quality of 90 on, colours are as
/// sharp as light and dark. Throws std::runtime_error with the reason when it fails.
std::vector<unsigned char> encodeJpeg(const cv::Mat& picture, int quality, const ImageMetadata* metadata);
