/*
 * Feeds rows of known greys to the kernels that mark exposure and checks the colour each value
 * gets. The legend has a test of its own, on a picture large enough to hold it.
 */
#include "processor/FalseColors.h"

#include "support/Gpu.h"

using namespace orvitone;

namespace {
// One texel for each value, in a single row. The alpha of 0.5 shows whether a kernel keeps it.
TexturePointer greys(const std::vector<float>& values) {
    return makeTexture(values.size(), 1, [&](float x, float) {
        const float value = values[static_cast<std::size_t>(x)];
        return Pixel{value, value, value, 0.5f};
    });
}
} // namespace

TEST(FalseColors, GoByLuminance) {
    State state;
    // The legend would draw over the texels that are compared.
    state.output.false_colors.scale_enabled = false;
    const auto picture = greys({-1, 0.06f, 0.07f, 0.5f, 0.999f, 1, 3});
    FalseColorsKernel(testQueue(), state).process(picture, picture);
    // Values below 0 share the lowest band and values above 1 the highest. One limit lies between
    // 0.06 and 0.07, and 1 itself already belongs to the top band, unlike 0.999.
    EXPECT_THAT(readChannel(picture), areNear({0.28f, 0.28f, 0.16f, 0.59f, 0.93f, 0.80f, 0.80f}));
    EXPECT_THAT(readPixels(picture)[4], isNear({0.93f, 0.27f, 0.18f, 0.5f}));
}

TEST(FalseColors, DrawALegend) {
    const auto picture = makeTexture(192, 120, [](float, float) { return Pixel{0, 0, 0, 1}; });
    FalseColorsKernel(testQueue(), State()).process(picture, picture);
    const auto pixels = readPixels(picture);
    EXPECT_THAT(pixels[50 * 192 + 96], isNear({0.28f, 0.16f, 0.31f, 1}));
    // The black picture alone gives a single band colour, so any other colour found must come from
    // the legend, wherever it is drawn.
    const auto has = [&](const Pixel& color) {
        return std::ranges::any_of(pixels, [&](const Pixel& pixel) {
            return std::abs(pixel[0] - color[0]) + std::abs(pixel[1] - color[1]) +
                       std::abs(pixel[2] - color[2]) <
                   0.01f;
        });
    };
    EXPECT_TRUE(has({0.16f, 0.36f, 0.53f}));
    EXPECT_TRUE(has({0.93f, 0.27f, 0.18f}));
}

TEST(ClippingColors, MarkLostShadowsAndHighlights) {
    const auto picture = greys({0, 5.0f / 255, 0.03f, 0.97f, 250.0f / 255, 2});
    ClippingColorsKernel(testQueue(), State()).process(picture, picture);
    // 5/255 is about 0.020 and gets marked, 0.03 does not; 250/255 is about 0.980 and gets marked,
    // 0.97 does not. Shadows turn blue, highlights red.
    EXPECT_THAT(readChannel(picture, 0), areNear({0, 0, 0.03f, 0.97f, 1, 1}));
    EXPECT_THAT(readChannel(picture, 2), areNear({1, 1, 0.03f, 0.97f, 0, 0}));
}
