/*
 * Loads a small picture of a file for previews. loadPreviewImage settles the edit settings, picks
 * a reduction for JPEG files from the dimensions, runs a loader, and then fits the result into the
 * box or crops it to fill. Failures are reported in the returned PreviewImage, while
 * cropResizeCoverCrop throws on bad arguments.
 */
#include "imageio/PreviewImage.h"

#include "app/Files.h"
#include "app/Log.h"
#include "imageio/ExifSummary.h"
#include "imageio/RasterLoader.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <opencv2/imgproc.hpp>
#include <stdexcept>

namespace {
// Atomic because previews may load on other threads while it is set; null until then.
std::atomic<SavedEditSettings> savedEditSettings = nullptr;

EditSettings settingsFor(const std::string& path, const EditSettings* given) {
    if (given)
        return *given;
    // Read once, so that the check and the call see the same pointer.
    const SavedEditSettings find = savedEditSettings;
    return (find ? find(path) : std::nullopt).value_or(EditSettings());
}

/// The strongest that still leaves twice the wanted size.
int jpegReduction(std::pair<int32_t, int32_t> dimensions, int width, int height, bool cover) {
    // For 6000 x 4000 in a box of 300 x 300 the scale is 0.05, and 2 * 8 * 0.05 = 0.8 allows 8:
    // the decoded 750 x 500 is more than twice 300 x 200. With `cover` the scale is 0.075 and only
    // 4 passes. Unknown dimensions of 0 make the scale infinite, which gives 1.
    const std::pair scales(static_cast<double>(width) / dimensions.first,
                           static_cast<double>(height) / dimensions.second);
    const double scale =
        cover ? std::max(scales.first, scales.second) : std::min(scales.first, scales.second);
    for (const int reduction : {8, 4, 2})
        if (2 * reduction * scale <= 1)
            return reduction;
    return 1;
}

bool isJpeg(const std::string& path) {
    const std::string extension = lowerExtensionOf(path);
    return extension == "jpg" || extension == "jpeg" || extension == "jpe";
}

cv::Mat loadSmall(const std::string& path, EditSettings& settings, int reduction, std::string& reason) {
    // Many previews load at once, so that each one takes few threads.
    const auto loader = reduction > 1 ? std::make_shared<UniLoader_Raster>(path, &settings, false, reduction)
                                      : makeUniLoader(path, &settings, true, false, 2);
    if (!loader)
        return {};
    loader->load();
    loader->process();
    reason = loader->reason();
    return loader->image();
}

cv::Mat fitInto(const cv::Mat& image, int width, int height) {
    // The smaller scale keeps the whole picture inside. 10000 x 20 in 100 x 100 gives 0.01, and
    // the height of 0.2 would round to 0.
    const double scale =
        std::min(static_cast<double>(width) / image.cols, static_cast<double>(height) / image.rows);
    // A very long picture would shrink to nothing.
    const cv::Size size(std::max(1, cvRound(image.cols * scale)), std::max(1, cvRound(image.rows * scale)));
    cv::Mat fitted;
    cv::resize(image, fitted, size, 0, 0, cv::INTER_AREA);
    return fitted;
}

// A view into the same pixels. The size must not exceed the image, or OpenCV throws.
cv::Mat middleOf(const cv::Mat& image, int width, int height) {
    return image({(image.cols - width) / 2, (image.rows - height) / 2, width, height});
}
} // namespace

void setSavedEditSettings(SavedEditSettings find) {
    savedEditSettings = find;
}

PreviewImage loadPreviewImage(const std::string& path, int width, int height, bool cover,
                              const EditSettings* settings) {
    PreviewImage preview;
    if (!fileExists(path)) {
        Logger::log(LogLevel::Debug, LogCategory::Thumbnail, "File does not exist:", path);
        preview.missing = preview.failed = true;
        return preview;
    }
    preview.dimensions = readImageDimensions(path).value_or(preview.dimensions);

    // A copy, as the loader may write to its settings; the caller's stay as they were.
    EditSettings used = settingsFor(path, settings);
    const int reduction = isJpeg(path) ? jpegReduction(preview.dimensions, width, height, cover) : 1;
    const cv::Mat image = loadSmall(path, used, reduction, preview.reason);
    // Read only after loading, since UniLoader_Raster enters the file's profile while it loads.
    preview.profile = used.source.icc_profile;
    if (image.empty()) {
        Logger::log(LogLevel::Debug, LogCategory::Thumbnail, "Failed to load image for preview:", path);
        preview.failed = true;
        return preview;
    }
    preview.image = cover ? cropResizeCoverCrop(image, width, height) : fitInto(image, width, height);
    return preview;
}

cv::Mat cropResizeCoverCrop(const cv::Mat& image, int width, int height) {
    if (image.empty())
        throw std::invalid_argument("cropResizeCoverCrop: empty source image");
    if (width <= 0 || height <= 0)
        throw std::invalid_argument("cropResizeCoverCrop: non‑positive target size");

    // The larger scale, so that both sides reach the target and one may stick out.
    const float scale = std::max(static_cast<float>(width) / static_cast<float>(image.cols),
                                 static_cast<float>(height) / static_cast<float>(image.rows));
    // Enlarged as a whole, a strip of a few rows would fill the memory; only its middle is seen.
    constexpr float farOutside = 16;
    // For 10000 x 10 and a target of 100 x 100 the scale is 10: ceil(16 * 100 / 10) = 160 columns
    // are kept, enlarged to 1600 instead of 100000.
    const auto seen = [&](int length, int target) {
        return std::min(length, static_cast<int>(std::ceil(farOutside * static_cast<float>(target) / scale)));
    };
    const cv::Mat source = middleOf(image, seen(image.cols, width), seen(image.rows, height));

    // Rounded, because a float product a hair below the target would be cut to one pixel less, and
    // the final crop would reach outside.
    const auto scaled = [&](int length) {
        return static_cast<int>(std::round(static_cast<float>(length) * scale));
    };
    cv::Mat filled;
    cv::resize(source, filled, {scaled(source.cols), scaled(source.rows)}, 0, 0,
               scale < 1 ? cv::INTER_AREA : cv::INTER_LANCZOS4);
    // The clone lets the larger picture be freed.
    return middleOf(filled, width, height).clone();
}
