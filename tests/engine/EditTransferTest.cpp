/*
 * Checks how edits are fitted to another image: the crop to the shape of its picture, the rest to
 * whether raw development applies. The crop test reads a real file for its size; the other works
 * on settings alone.
 */
#include "engine/EditTransfer.h"

#include "support/Pictures.h"

#include <gmock/gmock.h>

namespace {
constexpr CropParams wide{0.2, 0.25, 0.6, 0.5};

CropSettings cropOf(double rotation, const CropParams& frame, std::pair<float, float> proportion) {
    CropSettings crop;
    crop.rotation = rotation;
    crop.crop = frame;
    std::tie(crop.proportion_x, crop.proportion_y) = proportion;
    return crop;
}
} // namespace

TEST(EditTransfer, ACropKeepsAChosenProportionAndElseTakesThatOfTheImage) {
    struct Case {
        const char* what;
        CropSettings given;
        std::pair<float, float> proportion;
        CropParams frame; ///< in a picture of 200 x 300 pixels
    };
    // Frames are fractions of the turned picture and shrink around their centre. For the image's
    // own proportion both fractions are equal when upright: 0.6 x 0.5 becomes 0.5 x 0.5. Turned by
    // 10 degrees, 200 x 300 needs about 249 x 330; the height is 0.5303 * 330 = 175, the width 175
    // * 2 / 3 = 117, or 0.47 of 249. A square 133 pixels wide is 133 / 300 = 0.4444 high. A
    // proportion of -1 leaves the frame alone.
    const Case cases[] = {
        {"whole", cropOf(0, {}, {2400, 1600}), {0, 0}, {}},
        {"turned", cropOf(-90, {}, {1600, 2400}), {0, 0}, {}},
        {"not yet known", cropOf(0, wide, {0, 0}), {0, 0}, {0.25, 0.25, 0.5, 0.5}},
        {"straightened",
         cropOf(10, {0.2, 0.2, 0.6, 0.5303}, {2400, 1600}),
         {0, 0},
         {0.2651, 0.2, 0.4698, 0.5303}},
        {"square", cropOf(0, {0, 0, 2 / 3.0, 1}, {1, 1}), {1, 1}, {0, 0.2778, 0.6667, 0.4444}},
        {"free", cropOf(0, wide, {-1, -1}), {-1, -1}, wide},
    };
    const std::string upright = writePicture("upright.png", gradient({200, 300}, CV_8UC3));
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        EditSettings edits;
        edits.crop = each.given;
        const CropSettings crop = editsFor(upright, {}, edits).crop;
        EXPECT_EQ(std::pair(crop.proportion_x, crop.proportion_y), each.proportion);
        EXPECT_NEAR(crop.crop.x, each.frame.x, 0.003);
        EXPECT_NEAR(crop.crop.y, each.frame.y, 0.003);
        EXPECT_NEAR(crop.crop.w, each.frame.w, 0.003);
        EXPECT_NEAR(crop.crop.h, each.frame.h, 0.003);
        // Without a readable file the shape is unknown, and the frame stays as given.
        EXPECT_EQ(editsFor("gone.png", {}, edits).crop.crop, each.given.crop);
    }
}

TEST(EditTransfer, ARawDevelopmentOnlyComesFromARawFile) {
    EditSettings own;
    own.raw_mode = "ov";
    own.source.icc_profile = "own";
    own.crop.rotation = 3;
    own.orv_raw.brightness.value = 2;
    EditSettings given;
    given.source.icc_profile = "given";
    given.orv_raw.brightness.value = 0.5F;
    for (const char* mode : {"none", "apple"}) {
        given.raw_mode = mode;
        const EditSettings edits = editsButCropFor(own, given);
        // With "none" the giver has no development to pass on, so the own 2 stays; with "apple"
        // its 0.5 is taken, though the mode remains the own one.
        EXPECT_EQ(edits.orv_raw.brightness.value, given.raw_mode == "none" ? 2 : 0.5F);
        EXPECT_EQ(edits.raw_mode, "ov");
        EXPECT_EQ(edits.source.icc_profile, "own");
        EXPECT_EQ(edits.crop, own.crop);
    }
}
