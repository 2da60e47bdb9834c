#pragma once

#include "imageio/PixelConversions.h"

#include <QTemporaryDir>
#include <cmath>
#include <opencv2/imgcodecs.hpp>
#include <opencv2/imgproc.hpp>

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

/// Grain over soft shapes that compresses much as a photograph does.
inline cv::Mat makeDetailedPhoto(cv::Size size) {
    cv::Mat small(24, 36, CV_32FC4), photo, grain(size, CV_32FC4);
    cv::randu(small, 0.1, 0.9);
    cv::resize(small, photo, size, 0, 0, cv::INTER_CUBIC);
    cv::randn(grain, 0, 0.01);
    return photo + grain;
}

/// Returns the path of the JPEG.
inline std::string writePhoto(const QTemporaryDir& folder, cv::Size size) {
    cv::Mat photo;
    rgba_float_to_bgr8(photo, makePhoto(size));
    const std::string path = folder.filePath(QStringLiteral("%1.jpg").arg(size.width)).toStdString();
    cv::imwrite(path, photo);
    return path;
}
