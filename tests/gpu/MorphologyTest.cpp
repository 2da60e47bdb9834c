/*
 * Runs the picture filters on small synthetic textures and compares the pixels read back with
 * results worked out by hand. The textures come from a function of x and y, go through a kernel on
 * the shared test queue and return as a vector in row order, so pixel (x, y) has the index y *
 * width + x. Several tests use one texture as both source and destination, which the filters have
 * to support.
 */
#include "gpu/Morphology.h"
#include "gpu/EdgesDetector.h"

#include "support/Gpu.h"

#include <numeric>

using namespace orvitone;

namespace {
/// A bright pixel in the middle of a dark picture.
TexturePointer dot() {
    return makeTexture(9, 9, [](float x, float y) {
        const float v = x == 4 && y == 4;
        return Pixel{v, v, v, v};
    });
}
float sumOf(const std::vector<float>& values) {
    return std::accumulate(values.begin(), values.end(), 0.0f);
}
} // namespace

// The sums follow the side of the square: radius 1 turns the dot into 3 x 3 = 9, two more passes
// into 7 x 7 = 49, and three passes of erosion bring the dot back. The square then covers 1 to 7
// of 0 to 8, so the border never cuts it. Zero passes must still leave a valid copy.
TEST(Morphology, GrowsAndShrinksASquare) {
    const auto picture = dot();
    DilateKernel(testQueue(), 1).process(picture, picture);
    EXPECT_EQ(sumOf(readChannel(picture)), 9);
    EXPECT_EQ(readPixels(picture)[3 * 9 + 5], (Pixel{1, 1, 1, 1}));
    DilateKernel(testQueue(), 1, 2).process(picture, picture);
    EXPECT_EQ(sumOf(readChannel(picture)), 49);
    ErodeKernel(testQueue(), 1, 3).process(picture, picture);
    EXPECT_EQ(readPixels(picture), readPixels(dot()));
    ErodeKernel(testQueue(), 1, 0).process(picture, picture);
    EXPECT_EQ(readPixels(picture), readPixels(dot()));
    ErodeKernel(testQueue(), 1).process(picture, picture);
    EXPECT_EQ(sumOf(readChannel(picture)), 0);
}

// Each filter limits one end only. The largest value is sought from 0 upwards, so -1 becomes 0 but
// 2 stays; the smallest is sought from 1 downwards, so 2 becomes 1 but -1 stays.
TEST(Morphology, KeepsToZeroAndOne) {
    const auto picture = makeTexture(3, 3, [](float, float) { return Pixel{-1, 2, -1, 2}; });
    const auto destination = makeTexture(3, 3);
    DilateKernel(testQueue(), 1).process(picture, destination);
    EXPECT_EQ(readPixels(destination)[0], (Pixel{0, 2, 0, 2}));
    ErodeKernel(testQueue(), 1).process(picture, destination);
    EXPECT_EQ(readPixels(destination)[0], (Pixel{-1, 1, -1, 1}));
}

TEST(Morphology, AveragesColoursButNotLightness) {
    const auto grey = makeTexture(5, 5, [](float x, float) { return Pixel{x / 4, x / 4, x / 4, x / 4}; });
    const auto result = makeTexture(5, 5);
    SaturationAverage(testQueue(), 2).process(grey, result);
    for (int i = 0; i < 5; ++i)
        EXPECT_THAT(readPixels(result)[i], isNear(readPixels(grey)[i], 2e-3f));

    // Red and green alternate: their colours meet, their brightness does not.
    const auto stripes = makeTexture(40, 40, [](float x, float) {
        return std::fmod(x, 2.0f) < 1 ? Pixel{0.6f, 0.3f, 0.3f, 1} : Pixel{0.3f, 0.6f, 0.3f, 1};
    });
    SaturationAverage(testQueue(), 8).process(stripes, stripes);
    const auto pixels = readPixels(stripes);
    // Red minus green starts at 0.3 in even columns and -0.3 in odd ones. Index 820 is x = 20, y =
    // 20, a red column, and 821 is the green one beside it.
    const auto balance = [&](int i) { return pixels[i][0] - pixels[i][1]; };
    EXPECT_NEAR(balance(820), balance(821), 0.05);
    EXPECT_GT(pixels[821][1], pixels[820][1] + 0.05f);
}

TEST(EdgesDetector, ShowsEdgesByTheirDirection) {
    const EdgesDetector::Options options = {1, 0.5f, 1, 4};
    EdgesDetector edges(testQueue(), options);
    const auto result = makeTexture(32, 32);
    const auto detect = [&](auto color) {
        edges.process(makeTexture(32, 32, color), result);
        return readPixels(result);
    };
    const auto grey = [](bool bright) {
        const float v = bright ? 0.8f : 0.2f;
        return Pixel{v, v, v, 1};
    };
    for (const Pixel& pixel : detect([&](float, float) { return grey(true); }))
        ASSERT_THAT(pixel, isNear({0, 0, 0, 0}, 1e-3f));

    // Pixel (16, 16) is the first dark one behind each edge. An edge between columns shows in red,
    // one between rows in green, and the corner, which touches this pixel only diagonally, in
    // blue.
    const int middle = 16 * 32 + 16;
    EXPECT_THAT(detect([&](float x, float) { return grey(x < 16); })[middle], isNear({1, 0, 0, 0}, 0.05f));
    EXPECT_THAT(detect([&](float, float y) { return grey(y < 16); })[middle], isNear({0, 1, 0, 0}, 0.05f));
    const Pixel corner = detect([&](float x, float y) { return grey(x < 16 && y < 16); })[middle];
    EXPECT_GT(corner[2], 0.5f);
}
