/*
 * Converts between integer BGR, float RGBA and QImage. The ways to and from float share
 * convertInBands, which chains two OpenCV steps for each band of rows. toImage picks a QImage
 * format by the matrix type; 16-bit and float pictures are first brought to 8-bit BGR and passed
 * through it again.
 */
#include "imageio/PixelConversions.h"

#include "app/Log.h"
#include "app/UIStateService.h"

#include <algorithm>
#include <opencv2/imgproc.hpp>

namespace {
/// Converts bands of rows on all processor cores, each in two steps whose intermediate pixels stay in the
/// cache.
template <class First, class Second>
void convertInBands(cv::Mat& dst, int type, const cv::Mat& src, First first, Second second) {
    constexpr int rowsOfBand = 16;
    // This header keeps the old pixels alive when create gives dst new memory.
    const cv::Mat source = src; // may be dst itself
    dst.create(source.size(), type);
    cv::parallel_for_(
        {0, source.rows},
        [&](const cv::Range& rows) {
            // `result` must already have the size and type that `second` produces. Otherwise
            // OpenCV would allocate another matrix and dst would stay unwritten.
            cv::Mat between, result = dst.rowRange(rows);
            first(source.rowRange(rows), between);
            second(between, result);
        },
        std::max(1, source.rows / rowsOfBand));
}

// convertTo saturates, so that with a `full` of 255 a sample of 1.2 becomes 255 and a negative one
// 0. Alpha is dropped last.
void rgbaFloatToBgr(cv::Mat& dst, const cv::Mat& src, int depth, double full) {
    convertInBands(
        dst, CV_MAKETYPE(depth, 3), src,
        [&](const cv::Mat& floats, cv::Mat& rgba) { floats.convertTo(rgba, depth, full); },
        [](const cv::Mat& rgba, cv::Mat& bgr) { cv::cvtColor(rgba, bgr, cv::COLOR_RGBA2BGR); });
}

/// An image whose pixels `fill` writes through a matrix of the same memory.
template <class Fill>
QImage makeImage(const cv::Mat& mat, QImage::Format format, int type, Fill fill) {
    QImage image(mat.cols, mat.rows, format);
    // QImage aligns rows to 4 bytes: a grey row of 5 pixels takes 8. Without bytesPerLine the rows
    // would shift.
    cv::Mat pixels(mat.rows, mat.cols, type, image.bits(), static_cast<size_t>(image.bytesPerLine()));
    fill(pixels);
    return image;
}

QImage toImage(const cv::Mat& mat) {
    const auto copy = [&](cv::Mat& pixels) { mat.copyTo(pixels); };
    cv::Mat bytes;
    switch (mat.type()) {
    case CV_8UC1:
        return makeImage(mat, QImage::Format_Grayscale8, CV_8UC1, copy);
    case CV_8UC4:
        return makeImage(mat, QImage::Format_ARGB32, CV_8UC4, copy);
    case CV_8UC3:
        // Painted much faster than three bytes a pixel.
        return makeImage(mat, QImage::Format_RGB32, CV_8UC4,
                         [&](cv::Mat& pixels) { cv::cvtColor(mat, pixels, cv::COLOR_BGR2BGRA); });
    case CV_16UC3:
        // 65535 / 257 is exactly 255, so white stays white.
        mat.convertTo(bytes, CV_8U, 1 / 257.0);
        return toImage(bytes);
    case CV_32FC4:
        rgba_float_to_bgr8(bytes, mat);
        return toImage(bytes);
    default:
        Logger::log(LogLevel::Error, LogCategory::ImageProc,
                    "mat_to_qimage: unsupported cv::Mat type:", mat.type());
        return {};
    }
}
} // namespace

cv::Mat rawDataToMat(const void* data, int width, int height, int channels, int bitDepth) {
    if (bitDepth != 8 && bitDepth != 16) {
        Logger::log(LogLevel::Error, LogCategory::ImageProc,
                    "rawDataToMat: Unsupported bit depth:", bitDepth);
        return {};
    }
    const int type = CV_MAKETYPE(bitDepth == 16 ? CV_16U : CV_8U, channels);
    // Only a view, read and never written, hence the const_cast. cvtColor writes to new memory, so
    // the result doesn't depend on `data` afterwards.
    const cv::Mat view(height, width, type, const_cast<void*>(data));
    cv::Mat image;
    cv::cvtColor(view, image, channels == 1 ? cv::COLOR_GRAY2BGR : cv::COLOR_RGB2BGR);
    return image;
}

void mat_to_rgba_float(cv::Mat& dst, const cv::Mat& src) {
    // Every depth but CV_16U is scaled as 8 bits. cvtColor fills alpha with the depth's maximum,
    // which this scale turns into 1.
    const double scale = src.depth() == CV_16U ? 1 / 65535.0 : 1 / 255.0;
    convertInBands(
        dst, CV_32FC4, src,
        [](const cv::Mat& bgr, cv::Mat& rgba) { cv::cvtColor(bgr, rgba, cv::COLOR_BGR2RGBA); },
        [&](const cv::Mat& rgba, cv::Mat& floats) { rgba.convertTo(floats, CV_32F, scale); });
}

void rgba_float_to_bgr8(cv::Mat& dst, const cv::Mat& src) {
    rgbaFloatToBgr(dst, src, CV_8U, 255);
}

void rgba_float_to_bgr16(cv::Mat& dst, const cv::Mat& src) {
    rgbaFloatToBgr(dst, src, CV_16U, 65535);
}

QImage mat_to_qimage(const cv::Mat& mat) {
    QImage image = toImage(mat);
    // Changes no pixels, only the size at which they are painted.
    image.setDevicePixelRatio(UIStateService::instance().devicePixelRatio());
    return image;
}
