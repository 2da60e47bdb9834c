/*
 * Checks the fast blur at two levels: the list of taps computed for a radius, and the pictures the
 * kernels make of it. A tap reads between two pixels and so covers both with one read. The second
 * test repeats the two passes on the CPU from the same taps and expects the same pixels. The last
 * one makes sure that no radius changes the brightness.
 */
#include "gpu/FastBlur.h"

#include "support/Gpu.h"

using namespace orvitone;

TEST(FastBlur, PairsItsTapsAndReducesLargePictures) {
    const LineBlur small(2, LineBlur::Gaussian);
    // A tap is read on both sides, so the weights add up to 0.5. The middle pixel is therefore
    // split between the two sides of the first tap, at 0.53 between pixels 0 and 1. The second
    // covers pixels 2 and 3.
    ASSERT_EQ(small.taps.size(), 2u);
    EXPECT_NEAR(small.taps[0].weight, 0.452718, 1e-5);
    EXPECT_NEAR(small.taps[0].offset, 0.532615, 1e-5);
    EXPECT_NEAR(small.taps[1].weight, 0.047282, 1e-5);
    EXPECT_NEAR(small.taps[1].offset, 2.056652, 1e-5);

    // From 24 to 25 the blur begins to work on a reduced picture. 25 at scale 2 and 100 at scale 8
    // both leave 12.5, hence the same 9 taps.
    const struct {
        float radius;
        LineBlur::Kind kind;
        std::size_t taps;
        int scale;
    } cases[] = {{24, LineBlur::Gaussian, 17, 1},
                 {25, LineBlur::Gaussian, 9, 2},
                 {100, LineBlur::Gaussian, 9, 8},
                 {2, LineBlur::Deresolution, 5, 1},
                 {10, LineBlur::Deresolution, 15, 1}};
    for (const auto& [radius, kind, taps, scale] : cases) {
        const LineBlur blur(radius, kind);
        float sum = 0;
        for (const LineBlur::Tap& tap : blur.taps)
            sum += 2 * tap.weight;
        EXPECT_EQ(blur.taps.size(), taps) << radius;
        EXPECT_EQ(blur.scale, scale) << radius;
        EXPECT_NEAR(sum, 1, 1e-3) << radius;
    }
}

// What the kernels compute through buffers, read pixel by pixel as interpolation defines it.
TEST(FastBlur, ReadsBetweenPixels) {
    constexpr int size = 12;
    const auto noise = [](float x, float y) {
        const float v = std::fmod(x * 7 + y * 5 + x * y, 11.0f) / 11;
        return Pixel{v, 1 - v, v * v, 1};
    };
    const auto texture = makeTexture(size, size, noise);
    // Read before the blur, which overwrites this texture.
    const std::vector<Pixel> source = readPixels(texture);
    const auto interpolated = [](const std::vector<Pixel>& picture, float x, float y, int channel) {
        // Reads lie a tenth of a pixel towards the top left, so position 5 takes 0.9 of pixel 5
        // and 0.1 of pixel 4. This holds for both axes in both passes, and the expected values
        // need it.
        x -= 0.1f;
        y -= 0.1f;
        const int left = static_cast<int>(std::floor(x)), top = static_cast<int>(std::floor(y));
        const auto at = [&](int column, int row) {
            return picture[std::clamp(row, 0, size - 1) * size + std::clamp(column, 0, size - 1)][channel];
        };
        return std::lerp(std::lerp(at(left, top), at(left + 1, top), x - left),
                         std::lerp(at(left, top + 1), at(left + 1, top + 1), x - left), y - top);
    };
    const LineBlur blur(3, LineBlur::Gaussian);
    const auto pass = [&](const std::vector<Pixel>& picture, bool rows) {
        std::vector<Pixel> result(picture.size());
        for (int i = 0; i < size * size; ++i)
            for (int channel = 0; channel < 4; ++channel)
                for (const LineBlur::Tap& tap : blur.taps)
                    for (const float offset : {tap.offset, -tap.offset}) {
                        const int x = i % size, y = i / size;
                        const float to = static_cast<float>(rows ? x : y) + offset;
                        // A tap beyond the picture falls back to the pixel itself, not to the
                        // edge. At column 0 every tap to the left thus reads column 0.
                        const float along = to < 0 || to > size - 1 ? 0 : offset;
                        result[i][channel] += tap.weight * interpolated(picture, x + (rows ? along : 0),
                                                                        y + (rows ? 0 : along), channel);
                    }
        return result;
    };
    // Rows come first and columns work on their result.
    const std::vector<Pixel> expected = pass(pass(source, true), false);
    FastBlur(testQueue(), 3).process(texture, texture);
    const std::vector<Pixel> pixels = readPixels(texture);
    for (int i = 0; i < size * size; ++i)
        ASSERT_THAT(pixels[i], isNear(expected[i])) << i;
}

TEST(FastBlur, KeepsAConstantPicture) {
    const auto source = makeTexture(50, 1, [](float, float) { return Pixel{0.25f, 0.5f, 0.75f, 1}; });
    // Radius 0 must still fill the destination, and 200 is far wider than this picture, which is a
    // single row high.
    for (const float radius : {0.0f, 0.1f, 8.0f, 200.0f}) {
        const auto destination = makeTexture(50, 1);
        FastBlur(testQueue(), radius).process(source, destination);
        for (const Pixel& pixel : readPixels(destination))
            ASSERT_THAT(pixel, isNear({0.25f, 0.5f, 0.75f, 1}, 2e-3f)) << radius;
    }
}
