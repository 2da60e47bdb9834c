/*
 * Turns crop, rotation and perspective settings, held as degrees and fractions of a side, into
 * pixel work on cv::Mat, and also recalculates such settings without touching pixels.
 * applyAllTransforms checks the settings, then hands the picture from rotateImage to
 * applyPerspective and cuts out what computeCropRect returns. rotatedSize is shared by rotateImage
 * and withChosenProportion, so a frame fitted in advance agrees with the canvas that is later
 * drawn. The functions keep no state between calls. turnUpright stands apart: it changes its
 * argument in place.
 */
#include "imageio/ImageTransforms.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <opencv2/calib3d.hpp>
#include <opencv2/imgproc.hpp>
#include <stdexcept>
#include <string>
#include <utility>

namespace {
// Serves for degrees as well as for fractions of a side.
constexpr double tolerance = 1e-6;

void requireValidImage(const cv::Mat& mat, const char* name) {
    if (mat.empty())
        throw std::invalid_argument(std::string("Image is empty in ") + name);
}

// NaN fails both comparisons, so it is refused like a value out of range.
bool isFraction(double value) {
    return value >= 0 && value <= 1;
}

// The tolerance lets a stored crop pass whose x + w comes to slightly more than 1 by rounding;
// computeCropRect clamps the excess.
bool isValid(const CropParams& crop) {
    return isFraction(crop.x) && isFraction(crop.y) && crop.w > 0 && crop.w <= 1 && crop.h > 0 &&
           crop.h <= 1 && crop.x + crop.w <= 1 + tolerance && crop.y + crop.h <= 1 + tolerance;
}

bool hasFractionsOnly(const PerspectiveParams& perspective) {
    return std::ranges::all_of(perspective.points, [](const auto& point) {
        return isFraction(point.first) && isFraction(point.second);
    });
}

// Points are judged only when the perspective is enabled, so a disabled one may hold any number of
// them.
bool isValid(const PerspectiveParams& perspective) {
    return !perspective.enabled || (perspective.points.size() == 4 && hasFractionsOnly(perspective));
}

bool isWholeFrame(const CropParams& crop) {
    return std::abs(crop.x) < tolerance && std::abs(crop.y) < tolerance && std::abs(crop.w - 1) < tolerance &&
           std::abs(crop.h - 1) < tolerance;
}

// An index outside the table falls back to linear instead of failing.
int interpolationFlag(int index) {
    constexpr std::array flags = {cv::INTER_NEAREST, cv::INTER_LINEAR, cv::INTER_CUBIC, cv::INTER_LANCZOS4};
    return index >= 0 && index < static_cast<int>(flags.size()) ? flags[static_cast<size_t>(index)]
                                                                : cv::INTER_LINEAR;
}

/// Pixels are counted by their centres, so that quarter turns lose no row.
cv::Point2d middleOf(cv::Size size) {
    // A row of 4 pixels has its centres at 0 to 3, so its middle is 1.5 and not 2.
    return {(size.width - 1) / 2.0, (size.height - 1) / 2.0};
}
} // namespace

cv::Mat applyAllTransforms(const cv::Mat& src, const CropSettings& settings, bool applyCrop) {
    requireValidImage(src, "applyAllTransforms");
    // The crop is checked even when applyCrop is false, and before any pixels are computed.
    if (!isValid(settings.crop) || !isValid(settings.perspective))
        throw std::invalid_argument("Invalid crop settings");

    cv::Mat image = rotateImage(src, settings.rotation, settings.expand, settings.interpolation);
    image = applyPerspective(image, settings.perspective, settings.interpolation);
    if (!applyCrop || isWholeFrame(settings.crop))
        return image;
    // A copy, so that the result doesn't keep the larger picture in memory.
    return image(computeCropRect(settings.crop, image.size())).clone();
}

cv::Size rotatedSize(cv::Size size, double angle, bool expand) {
    if (!expand || std::abs(angle) < tolerance)
        return size;
    // Brings the angle into -180 to 180, so 450 becomes 90, before the narrowing to float costs
    // precision.
    const auto turn = static_cast<float>(std::remainder(angle, 360));
    const cv::Rect2f box = cv::RotatedRect({}, size, turn).boundingRect2f();
    // Rounding to the nearest pixel absorbs the small error of the float box; rounding up could
    // add a row at a quarter turn.
    return {cvRound(box.width), cvRound(box.height)};
}

cv::Mat rotateImage(const cv::Mat& src, double angle, bool expand, int interpolation) {
    requireValidImage(src, "rotateImage");
    if (std::abs(angle) < tolerance)
        return src;
    angle = std::remainder(angle, 360);
    const cv::Size size = rotatedSize(src.size(), angle, expand);
    const cv::Point2d from = middleOf(src.size());
    const cv::Point2d to = middleOf(size);
    cv::Mat matrix = cv::getRotationMatrix2D(from, angle, 1);
    // The matrix turns about the source's middle; this shift puts that middle on the new canvas's.
    // For 400 x 300 turned by 90 degrees with expand, it goes from (199.5, 149.5) to (149.5,
    // 199.5), a shift of -50 and +50.
    matrix.at<double>(0, 2) += to.x - from.x;
    matrix.at<double>(1, 2) += to.y - from.y;

    cv::Mat rotated;
    cv::warpAffine(src, rotated, matrix, size, interpolationFlag(interpolation));
    return rotated;
}

int quarterTurns(double angle) {
    // The mask wraps negative turns: 270 degrees becomes -90, then -1, and -1 & 3 is 3.
    return static_cast<int>(std::lround(std::remainder(angle, 360) / 90)) & 3;
}

cv::Size quarterTurnedSize(cv::Size size, double angle) {
    return quarterTurns(angle) % 2 == 0 ? size : cv::Size(size.height, size.width);
}

CropSettings withChosenProportion(CropSettings settings, cv::Size source) {
    if (settings.proportion_x <= 0 || settings.proportion_y <= 0)
        return settings;
    const double proportion = static_cast<double>(settings.proportion_x) / settings.proportion_y;
    // Perspective keeps the picture's size, so the rotation alone decides what the crop's
    // fractions refer to.
    const cv::Size2d size = rotatedSize(source, settings.rotation, settings.expand);
    CropParams& crop = settings.crop;
    const cv::Size2d frame(crop.w * size.width, crop.h * size.height);
    // The largest frame of the proportion inside the present crop. A whole 6000 x 4000 picture at
    // 1:1 gets a width of 4000, so 2000 are cut: x becomes 1/6 and w 2/3.
    const double width = std::min(frame.width, frame.height * proportion);
    const cv::Size2d cut = frame - cv::Size2d(width, width / proportion);
    // Nobody sees a part of a pixel, and settings that fit already stay exactly as they are stored.
    if (cut.width < 1 && cut.height < 1)
        return settings;
    crop = {crop.x + cut.width / 2 / size.width, crop.y + cut.height / 2 / size.height,
            crop.w - cut.width / size.width, crop.h - cut.height / size.height};
    return settings;
}

// Does one quarter turn per call and recurses for the rest; turns counts down to 0, so it must not
// be negative.
CropSettings turnedClockwise(CropSettings settings, int turns) {
    if (turns == 0)
        return settings;
    const double turned = settings.rotation - 90;
    // Keeps the angle within half a turn: -120 becomes -210 and then 150.
    settings.rotation = std::abs(turned) > 180 ? std::remainder(turned, 360) : turned;
    std::swap(settings.proportion_x, settings.proportion_y);
    const CropParams crop = settings.crop;
    // A point (x, y) moves to (1 - y, x), so the old bottom edge becomes the left one: x 0.1, y
    // 0.2, w 0.5, h 0.3 turns into 0.5, 0.1, 0.3, 0.5. Since y + h may exceed 1 by the tolerance,
    // max prevents a negative x, which isValid would refuse.
    settings.crop = {std::max(0.0, 1 - crop.y - crop.h), crop.x, crop.h, crop.w};
    auto& points = settings.perspective.points;
    for (auto& [x, y] : points)
        x = 1 - std::exchange(y, x);
    if (!points.empty())
        std::ranges::rotate(points, points.end() - 1); // the bottom left one is the top left one now
    return turnedClockwise(settings, turns - 1);
}

cv::Mat applyPerspective(const cv::Mat& src, const PerspectiveParams& perspective, int interpolation) {
    requireValidImage(src, "applyPerspective");
    if (!perspective.enabled || perspective.points.size() != 4)
        return src;
    if (!hasFractionsOnly(perspective))
        throw std::invalid_argument("Invalid perspective parameters");

    // Fractions span the pixel centres: 1 means the last column, not the edge behind it.
    const auto right = static_cast<float>(src.cols - 1);
    const auto bottom = static_cast<float>(src.rows - 1);
    std::vector<cv::Point2f> corners;
    for (const auto& [x, y] : perspective.points)
        corners.emplace_back(static_cast<float>(x) * right, static_cast<float>(y) * bottom);
    // The points must come in this order: top left, top right, bottom right, bottom left.
    // turnedClockwise reorders them to keep it.
    const std::vector<cv::Point2f> frame = {{0, 0}, {right, 0}, {right, bottom}, {0, bottom}};
    const cv::Mat homography = cv::findHomography(corners, frame);
    if (homography.empty())
        throw std::runtime_error("Failed to compute homography matrix");

    cv::Mat corrected;
    cv::warpPerspective(src, corrected, homography, src.size(), interpolationFlag(interpolation));
    return corrected;
}

void turnUpright(cv::Mat& picture, int orientation) {
    // Orientations 5 to 8 have their sides swapped; after the transposition each needs the same
    // flip as the one four below it, and 1 and 5 need none. For 6, transposing and flipping
    // horizontally make a clockwise quarter turn.
    if (orientation >= 5)
        cv::transpose(picture, picture);
    constexpr int horizontally = 1, vertically = 0, both = -1;
    // The flips write into the picture's own buffer, so another Mat that shares it changes too.
    switch (orientation) {
    case 2:
    case 6:
        return cv::flip(picture, picture, horizontally);
    case 3:
    case 7:
        return cv::flip(picture, picture, both);
    case 4:
    case 8:
        return cv::flip(picture, picture, vertically);
    }
}

cv::Rect computeCropRect(const CropParams& crop, cv::Size size) {
    if (!isValid(crop))
        throw std::invalid_argument("Invalid crop parameters");
    const auto pixels = [](double fraction, int length) {
        return static_cast<int>(std::lround(fraction * length));
    };
    // Leaves room for at least one pixel, and the size is then limited to what remains. With a
    // width of 5, x 0.5 and w 0.5 both round to 3, so the rectangle starts at 3 and is 2 wide. The
    // picture must measure at least 1 x 1, or the clamp's limits would cross.
    const int left = std::clamp(pixels(crop.x, size.width), 0, size.width - 1);
    const int top = std::clamp(pixels(crop.y, size.height), 0, size.height - 1);
    return {left, top, std::clamp(pixels(crop.w, size.width), 1, size.width - left),
            std::clamp(pixels(crop.h, size.height), 1, size.height - top)};
}
