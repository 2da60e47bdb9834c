/*
 * Runs the blend kernel on pictures of a single pixel or a few, and compares the result with
 * values worked out by hand. The helpers make a constant picture and read back one blended pixel.
 * Later tests cover greys at the ends of the range, a mask, a missing overlay, and the separate
 * kernel that places one image on another.
 */
#include "gpu/BlendKernel.h"

#include "support/Gpu.h"

using namespace orvitone;

namespace {
TexturePointer constant(const Pixel& color, std::size_t width = 1, std::size_t height = 1) {
    return makeTexture(width, height, [&](float, float) { return color; });
}
Pixel blended(const Pixel& base, const Pixel& overlay, ORVT_BlendingMode mode, float opacity) {
    const auto result = constant({});
    BlendKernel(testQueue(), constant(overlay), {}, opacity, mode).process(constant(base), result);
    return readPixels(result)[0];
}
} // namespace

TEST(BlendKernel, BlendsInEachMode) {
    const Pixel base = {0.2f, 0.4f, 0.8f, 1}, overlay = {0.5f, 0.1f, 0.6f, 1};
    // Opacity enters twice, so Mix at 0.5 moves a quarter of the way: 0.2 + 0.3 * 0.25 = 0.275.
    // Overlay doubles the product for a dark base, 2 * 0.4 * 0.1 = 0.08, and mirrors it for a
    // bright one, 1 - 2 * 0.2 * 0.4 = 0.84. Add and Subtract stop at 1 and 0. Luminosity shifts
    // the base by the difference of the lumas, 0.2 - 0.1092 = 0.0908, and Color shifts the overlay
    // the other way, 0.5 + 0.1092 = 0.6092.
    const struct {
        ORVT_BlendingMode mode;
        float opacity;
        Pixel result;
    } cases[] = {
        {ORVT_Normal, 1, {0.5f, 0.1f, 0.6f, 1}},
        {ORVT_Normal, 0, {0.2f, 0.4f, 0.8f, 1}},
        {ORVT_Mix, 1, {0.5f, 0.1f, 0.6f, 1}},
        {ORVT_Mix, 0.5f, {0.275f, 0.325f, 0.75f, 1}},
        {ORVT_Overlay, 1, {0.2f, 0.08f, 0.84f, 1}},
        {ORVT_Min, 1, {0.2f, 0.1f, 0.6f, 1}},
        {ORVT_Max, 1, {0.5f, 0.4f, 0.8f, 1}},
        {ORVT_Add, 1, {0.7f, 0.5f, 1, 1}},
        {ORVT_Subtract, 1, {0, 0.3f, 0.2f, 1}},
        {ORVT_Luminosity, 0, {0.2f, 0.4f, 0.8f, 1}},
        // Lumas 0.3858 and 0.2766.
        {ORVT_Luminosity, 1, {0.0908f, 0.2908f, 0.6908f, 1}},
        {ORVT_Color, 1, {0.6092f, 0.2092f, 0.7092f, 1}},
    };
    for (const auto& [mode, opacity, result] : cases)
        EXPECT_THAT(blended(base, overlay, mode, opacity), isNear(result)) << mode << " " << opacity;
    // At opacity 0 the base keeps its own alpha too, though the overlay is opaque.
    EXPECT_EQ(blended({1, 1, 1, 0}, {1, 1, 1, 1}, ORVT_Normal, 0), (Pixel{1, 1, 1, 0}));
}

// Their colour is nothing that could be scaled back into range.
TEST(BlendKernel, KeepsGreysGrey) {
    const auto greys = makeTexture(256, 1, [](float x, float) {
        const float v = x / 255;
        return Pixel{v, v, v, 1};
    });
    const auto result = makeTexture(256, 1);
    for (const ORVT_BlendingMode mode : {ORVT_Luminosity, ORVT_Color})
        for (const float level : {0.0f, 1.5f}) {
            BlendKernel(testQueue(), constant({level, level, level, 1}), {}, 1, mode).process(greys, result);
            // A NaN fails both comparisons, so a division by the zero spread of a grey would be
            // caught here as well.
            for (const Pixel& pixel : readPixels(result))
                for (const int channel : {0, 1, 2})
                    ASSERT_TRUE(pixel[channel] >= -1e-5f && pixel[channel] <= 1 + 1e-5f) << pixel[channel];
        }
}

TEST(BlendKernel, TakesItsOpacityFromTheMask) {
    // The mask is 0 on the left and 1 on the right. The right pixel gets 0.5 of white from the
    // mode and half of that in the result, 0.25.
    const auto mask = makeTexture(2, 1, [](float x, float) { return Pixel{x, x, x, x}; });
    const auto picture = constant({0, 0, 0, 1}, 2);
    BlendKernel(testQueue(), constant({1, 1, 1, 1}), mask, 0.5f, ORVT_Mix).process(picture, picture);
    // The opacity counts for the mode and for its result.
    EXPECT_THAT(readChannel(picture), areNear({0, 0.25f}));
}

TEST(BlendKernel, NeedsAnOverlay) {
    const auto picture = constant({});
    EXPECT_THROW(BlendKernel(testQueue(), {}, {}, 1, ORVT_Mix).process(picture, picture), std::runtime_error);
}

TEST(BlendKernel, PlacesImages) {
    // Red tells the column, 0.25 to 0.75, and green the row, so that a flip shows in the corner
    // pixel.
    const auto overlay = makeTexture(3, 2, [](float x, float y) { return Pixel{(x + 1) / 4, y, 0, 1}; });
    const auto result = makeTexture(5, 4);
    const auto place = [&](bool horizontally, bool vertically) {
        Function kernel(testQueue(), "kernel_overlay_image");
        kernel.run({5, 4}, constant({0, 0, 1, 1}, 5, 4), result, overlay, 1.0f, horizontally, vertically,
                   math::float2{1, 2});
        return readPixels(result);
    };
    // The overlay begins at column 1, row 2, which is this index in a picture 5 wide. Flipped both
    // ways, its last pixel comes to lie there; column 0 stays background.
    EXPECT_EQ(place(false, false)[2 * 5 + 1], (Pixel{0.25f, 0, 0, 1}));
    EXPECT_EQ(place(true, true)[2 * 5 + 1], (Pixel{0.75f, 1, 0, 1}));
    EXPECT_EQ(place(true, true)[2 * 5], (Pixel{0, 0, 1, 1}));
}
