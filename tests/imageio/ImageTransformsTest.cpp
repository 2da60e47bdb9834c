/*
 * Checks rotation, perspective and crop one by one and then together through applyAllTransforms,
 * mostly by comparing with what OpenCV makes of the same gradient. Positive angles turn
 * counter-clockwise, while crops and corners are fractions of the picture's sides. The crop refers
 * to the picture after its rotation, so the order of the steps is part of what is tested. Where
 * nothing is to be done, the tests compare data pointers to see that no copy was made.
 */
#include "imageio/ImageTransforms.h"

#include "support/Pictures.h"

#include <gmock/gmock.h>
#include <limits>
#include <opencv2/imgproc.hpp>

namespace {
// Corners run clockwise from the top left, each as x and y from 0 to 1. This quadrilateral covers
// the picture exactly and so changes nothing.
const PerspectiveParams wholeFrame = {true, {{0, 0}, {1, 0}, {1, 1}, {0, 1}}};

// Gives the text of an invalid_argument, or an empty string if nothing was thrown. Other
// exceptions pass through and fail the test.
std::string messageOf(const cv::Mat& image, const CropSettings& settings) {
    try {
        applyAllTransforms(image, settings, true);
    } catch (const std::invalid_argument& error) {
        return error.what();
    }
    return {};
}
} // namespace

TEST(ImageTransforms, QuarterTurnsMoveEveryPixel) {
    cv::Mat picture(30, 40, CV_8UC3);
    cv::randu(picture, 0, 256);
    struct Case {
        double angle;
        int code;
    };
    // 450 is a full turn plus 90 and must match the plain quarter turn without any interpolation,
    // hence the allowed difference of 0.
    for (const Case& turn : {Case{90, cv::ROTATE_90_COUNTERCLOCKWISE}, Case{-90, cv::ROTATE_90_CLOCKWISE},
                             Case{180, cv::ROTATE_180}, Case{450, cv::ROTATE_90_COUNTERCLOCKWISE}}) {
        cv::Mat expected;
        cv::rotate(picture, expected, turn.code);
        EXPECT_EQ(difference(rotateImage(picture, turn.angle, true, 1), expected), 0) << turn.angle;
    }
}

TEST(ImageTransforms, CanvasGrowsOnlyWhenAsked) {
    const cv::Mat picture = gradient({40, 30}, CV_16UC3);
    EXPECT_EQ(rotateImage(picture, 90, false, 1).size(), picture.size());
    const cv::Mat turned = rotateImage(picture, 10, true, 1);
    // Width is 40 cos 10° + 30 sin 10° = 44.6, rounded to 45; height is 40 sin 10° + 30 cos 10° =
    // 36.5, just below the half, rounded to 36. The corners this uncovers are black.
    EXPECT_EQ(turned.size(), cv::Size(45, 36));
    EXPECT_EQ(turned.at<cv::Vec3w>(0, 0), cv::Vec3w());
    EXPECT_EQ(difference(rotateImage(picture, 370, true, 1), turned), 0);
    // An angle this small counts as none, and the very same pixels come back.
    EXPECT_EQ(rotateImage(picture, 5e-7, true, 1).data, picture.data);
}

TEST(ImageTransforms, AQuarterTurnKeepsCropAndPerspective) {
    const cv::Mat picture = gradient({240, 160}, CV_8UC3);
    CropSettings settings;
    settings.rotation = 4;
    settings.perspective = {true, {{0.05, 0}, {0.95, 0.02}, {1, 0.98}, {0, 1}}};
    settings.crop = {0.2, 0.4, 0.3, 0.4};
    cv::Mat expected = applyAllTransforms(picture, settings, true);
    // The last entry is the fourth turn, which leads back to the start. quarterTurns counts
    // counter-clockwise, so one clockwise turn gives 3, then 2, 1 and 0.
    for (const int turns : {1, 2, 3, 0}) {
        settings = turnedClockwise(settings);
        EXPECT_EQ(quarterTurns(settings.rotation), (4 - turns) % 4);
        cv::rotate(expected, expected, cv::ROTATE_90_CLOCKWISE);
        // The slant of 4 degrees is interpolated on another pixel grid after each turn, so small
        // deviations up to 4 of 255 are accepted.
        EXPECT_LE(difference(applyAllTransforms(picture, settings, true), expected), 4) << turns;
    }
}

TEST(ImageTransforms, PerspectiveStretchesTheQuadrilateralToTheFrame) {
    const cv::Mat picture = gradient({41, 31}, CV_32FC3);
    EXPECT_LT(difference(applyPerspective(picture, wholeFrame, 1), picture), 1e-4);

    // The fractions span the pixel centres from 0 to 40: x = 0.5 is column 20, which becomes
    // column 0, and column 40 stays where it is.
    const cv::Mat half = applyPerspective(picture, {true, {{0.5, 0}, {1, 0}, {1, 1}, {0.5, 1}}}, 1);
    EXPECT_NEAR(half.at<cv::Vec3f>(10, 0)[0], picture.at<cv::Vec3f>(10, 20)[0], 1e-4);
    EXPECT_NEAR(half.at<cv::Vec3f>(10, 40)[0], picture.at<cv::Vec3f>(10, 40)[0], 1e-4);

    // All corners lie within range but coincide, so no mapping exists. That is a runtime_error,
    // unlike the invalid_argument for corners out of range.
    const PerspectiveParams noQuadrilateral = {true, {{0, 0}, {0, 0}, {0, 0}, {0, 0}}};
    EXPECT_THROW(applyPerspective(picture, noQuadrilateral, 1), std::runtime_error);
}

TEST(ImageTransforms, CropRectanglesRoundAndStayInside) {
    struct Case {
        CropParams crop;
        cv::Size size;
        cv::Rect rect;
    };
    // Row one: 0.25 * 101 = 25.25 gives 25 and 50.5 gives 51. Row two: 1.5 starts at 2, where just
    // one of three columns is left. Row three ends slightly above 1, which is tolerated and cut.
    // Row four would start at 10, behind the last pixel, and is moved to 9 with the least size of
    // 1 x 1.
    const Case cases[] = {{{0.25, 0.25, 0.5, 0.5}, {101, 101}, {25, 25, 51, 51}},
                          {{0.5, 0, 0.5, 1}, {3, 3}, {2, 0, 1, 3}},
                          {{0.9, 0, 0.1000005, 1}, {100, 10}, {90, 0, 10, 10}},
                          {{1, 1, 1e-7, 1e-7}, {10, 10}, {9, 9, 1, 1}}};
    for (const Case& expected : cases)
        EXPECT_EQ(computeCropRect(expected.crop, expected.size), expected.rect);
    EXPECT_THROW(computeCropRect({0, 0, 0, 1}, {10, 10}), std::invalid_argument);
}

TEST(ImageTransforms, CropRefersToTheTurnedPicture) {
    const cv::Mat picture = gradient({40, 30}, CV_8UC3);
    CropSettings settings;
    settings.rotation = 90;
    settings.crop = {0, 0, 0.5, 0.25};
    cv::Mat turned;
    cv::rotate(picture, turned, cv::ROTATE_90_COUNTERCLOCKWISE);
    EXPECT_EQ(difference(applyAllTransforms(picture, settings, false), turned), 0);
    // The turned picture is 30 wide and 40 high, so the crop is 0.5 * 30 = 15 by 0.25 * 40 = 10.
    // Taken from the unturned one it would be 20 x 7 or 8.
    EXPECT_EQ(difference(applyAllTransforms(picture, settings, true), turned({0, 0, 15, 10})), 0);
    EXPECT_EQ(applyAllTransforms(picture, {}, true).data, picture.data);
}

TEST(ImageTransforms, SettingsWithoutSenseAreRefused) {
    const cv::Mat picture = gradient({4, 4}, CV_8UC3);
    EXPECT_EQ(messageOf({}, {}), "Image is empty in applyAllTransforms");

    CropSettings settings;
    // Comparisons with NaN are false, so a check that merely asks whether the width is too small
    // or too large would let it pass.
    settings.crop.w = std::numeric_limits<double>::quiet_NaN();
    EXPECT_EQ(messageOf(picture, settings), "Invalid crop settings");

    settings = {};
    settings.perspective = wholeFrame;
    settings.perspective.points.pop_back();
    EXPECT_EQ(messageOf(picture, settings), "Invalid crop settings");
    // With three corners applyPerspective on its own hands the picture back unchanged, while
    // applyAllTransforms refuses the same settings.
    EXPECT_EQ(applyPerspective(picture, settings.perspective, 1).data, picture.data);

    settings.perspective = wholeFrame;
    settings.perspective.points[0].first = 1.5;
    EXPECT_EQ(messageOf(picture, settings), "Invalid crop settings");
    EXPECT_THROW(applyPerspective(picture, settings.perspective, 1), std::invalid_argument);
}
