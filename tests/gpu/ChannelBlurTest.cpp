/*
 * Checks blurs that treat the four channels separately, from a plain weighted filter to a Gaussian
 * and a lens. Pictures go through a helper whose destination starts as ones, which tells a channel
 * that was written from one that was left alone. A single bright dot shows the weights themselves,
 * because the row and the column pass multiply them. Constant pictures and edges show what must
 * stay as it is.
 */
#include "gpu/ChannelBlur.h"

#include "support/Gpu.h"

using namespace orvitone;

namespace {
/// What the blur makes of a picture in a destination of ones.
std::vector<Pixel> blurred(UnaryKernel& blur, const TexturePointer& source) {
    const auto destination = makeTexture(source->get_width(), source->get_height(), [](float, float) {
        return Pixel{1, 1, 1, 1};
    });
    blur.process(source, destination);
    return readPixels(destination);
}
TexturePointer constant(std::size_t width, std::size_t height, const Pixel& color) {
    return makeTexture(width, height, [&](float, float) { return color; });
}
/// One white and opaque pixel in the middle.
TexturePointer dotIn(int size) {
    const auto middle = static_cast<float>(size / 2);
    return makeTexture(size, size, [middle](float x, float y) {
        // The comparison gives 1 for the middle pixel and 0 elsewhere. The size should be odd for
        // a true middle.
        const float v = x == middle && y == middle;
        return Pixel{v, v, v, v};
    });
}
} // namespace

TEST(ChannelBlur, ReadsBeyondEdgesAsTheModeSays) {
    // The row is 1, 2, 3, 4. With clamping the first pixel gets 0.25 * 1 + 0.5 * 1 + 0.25 * 2 =
    // 1.25. A border counts as 0, so the last gets 0.25 * 3 + 0.5 * 4 = 2.75.
    const struct {
        ORVT_EdgeMode mode;
        std::vector<float> row;
    } cases[] = {{ORVT_ADDRESS_CLAMP, {1.25f, 2, 3, 3.75f}},
                 {ORVT_ADDRESS_BORDER, {1, 2, 3, 2.75f}},
                 {ORVT_ADDRESS_WRAP, {1.5f, 2, 3, 3.75f}}};
    const ChannelFilter filter = {{0.25f, 0.5f, 0.25f}, 1};
    for (const auto& [mode, expected] : cases) {
        // The one filter given works in both directions, as the turned picture shows. Of the nine
        // equal lines the middle one is read, which the edges across it don't reach.
        UnaryKernel horizontal(testQueue(), {filter}, {}, mode);
        // Each row of the picture and each column of the turned one is the same line.
        const auto rows = makeTexture(4, 9, [](float x, float) { return Pixel{x + 1}; });
        const auto columns = makeTexture(9, 4, [](float, float y) { return Pixel{y + 1}; });
        const auto across = blurred(horizontal, rows), down = blurred(horizontal, columns);
        for (int i = 0; i < 4; ++i) {
            EXPECT_NEAR(across[4 * 4 + i][0], expected[i], 1e-5) << mode << " " << i;
            EXPECT_NEAR(down[9 * i + 4][0], expected[i], 1e-5) << mode << " " << i;
        }
    }
}

TEST(ChannelBlur, LeavesChannelsOfRadiusZeroToTheDestination) {
    const auto source = constant(40, 30, {0.5f, 0.25f, 0.75f, 0.5f});
    // Alpha has radius 0 and keeps the 1 of the destination instead of the 0.5 of the source. The
    // radius of 40 exceeds the height, and still the constant must not change.
    GaussianBlur blur(testQueue(), {2, 17.5f, 40, 0});
    for (const Pixel& pixel : blurred(blur, source))
        ASSERT_THAT(pixel, isNear({0.5f, 0.25f, 0.75f, 1}));
    // With no radius left nothing is written at all, not even a copy.
    blur.set_radius({});
    EXPECT_THAT(blurred(blur, source).front(), isNear({1, 1, 1, 1}));
}

TEST(ChannelBlur, BlursEachChannelByItsOwnGaussian) {
    const auto dot = dotIn(41);
    GaussianBlur blur(testQueue(), {2, 6, 0, 0});
    const auto pixels = blurred(blur, dot);
    const int radii[] = {2, 6};
    for (int channel = 0; channel < 2; ++channel) {
        std::vector<float> weights;
        // A radius of 2 uses 7 weights and one of 6 uses 15, with half the radius as the spread.
        // The dot's own pixel then holds the middle weight squared, and its diagonal neighbour the
        // next weight squared.
        make_gaussian_weights(weights, radii[channel] == 2 ? 7 : 15, static_cast<float>(radii[channel]) / 2);
        const float middle = weights[weights.size() / 2], next = weights[weights.size() / 2 + 1];
        EXPECT_NEAR(pixels[20 * 41 + 20][channel], middle * middle, 1e-6);
        EXPECT_NEAR(pixels[20 * 41 + 21][channel], middle * next, 1e-6);
        EXPECT_NEAR(pixels[21 * 41 + 21][channel], next * next, 1e-6);
    }
}

TEST(ChannelBlur, WorksInTheGivenEncodingInPlace) {
    ChannelsTransform transform;
    // Just red is encoded before the blur and decoded after it. Green and blue are blurred as they
    // are, so they serve as the comparison below.
    transform.slope = {6, 0, 0, 0};
    transform.channel_flags = {true, false, false, false};
    transform.direction = ORVT_Forward;
    GaussianBlur blur(testQueue(), {4, 4, 4, 0}, transform);
    const auto edge = makeTexture(32, 8, [](float x, float) {
        const float v = x < 16 ? 0.1f : 0.9f;
        return Pixel{v, v, v, 1};
    });
    // Source and destination are the same texture, so the passes may not read what they have
    // already overwritten.
    blur.process(edge, edge);
    const auto pixels = readPixels(edge);
    EXPECT_THAT(pixels[0], isNear({0.1f, 0.1f, 0.1f, 1}));
    EXPECT_THAT(pixels[31], isNear({0.9f, 0.9f, 0.9f, 1}));
    EXPECT_GT(pixels[15][0], pixels[15][1] + 0.1f); // the bright side weighs more
    EXPECT_NEAR(pixels[15][1], pixels[15][2], 1e-6);
}

TEST(ChannelBlur, SoftensAsALensOfItsResolution) {
    const auto dot = dotIn(9);
    // Red is softened with the weights 0.078947, 0.842105 and 0.078947. Unlike the Gaussian above,
    // the lens copies its other channels: beside the dot they are 0, not the 1 of the destination.
    OpticalResolution lens(testQueue(), {1, 0.38f, 0, 0});
    const auto pixels = blurred(lens, dot);
    EXPECT_THAT(pixels[4 * 9 + 4], isNear({0.842105f * 0.842105f, 1, 1, 1}));
    EXPECT_THAT(pixels[4 * 9 + 5], isNear({0.842105f * 0.078947f, 0, 0, 0}));

    OpticalResolution sharp(testQueue(), {0.38f, 0.38f, 0.38f, 0});
    EXPECT_EQ(blurred(sharp, dot), readPixels(dot));
}
