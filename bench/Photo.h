#pragma once

#include "imageio/PixelConversions.h"

#include <QTemporaryDir>
#include <cmath>
#include <opencv2/imgcodecs.hpp>

/// Soft shapes with grain, as in a photograph.
inline cv::Mat makePhoto(cv::Size size) {
    cv::Mat photo(size, CV_32FC4);
    photo.forEach<cv::Vec4f>([&](cv::Vec4f& pixel, const int* at) {
        const float x = static_cast<float>(at[1]) / 100, y = static_cast<float>(at[0]) / 100;
        const float grain = static_cast<float>((at[0] * 7 + at[1] * 13) % 17) / 800;
        pixel = {0.5F + 0.4F * std::sin(x) + grain, 0.5F + 0.4F * std::cos(y) + grain,
                 0.5F + 0.4F * std::sin(x + y) + grain, 1};
    });
    return photo;
}

/// Returns the path of the JPEG.
inline std::string writePhoto(const QTemporaryDir& folder, cv::Size size) {
    cv::Mat photo;
    rgba_float_to_bgr8(photo, makePhoto(size));
    const std::string path = folder.filePath(QStringLiteral("%1.jpg").arg(size.width)).toStdString();
    cv::imwrite(path, photo);
    return path;
}
