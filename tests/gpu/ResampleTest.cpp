/*
 * Resamples small pictures in each interpolation mode and checks where the samples fall, that flat
 * colours survive, and that an unknown mode is refused.
 */
#include "gpu/Resample.h"
#include "support/Gpu.h"

using namespace orvitone;

namespace {
std::vector<float> firstRow(const TexturePointer& source, ORVT_InterpolationMode mode, std::size_t size) {
    const TexturePointer destination = makeTexture(size, size);
    ResampleKernel(testQueue(), source, destination, mode).process();
    std::vector<float> row = readChannel(destination);
    // The first values of the channel are the top row, so cutting the vector to the width leaves
    // just that.
    row.resize(size);
    return row;
}
} // namespace

TEST(Resample, InterpolatesALittleToTheLeft) {
    const auto columns = makeTexture(5, 5, [](float x, float) { return Pixel{x, 0, 0, 1}; });
    EXPECT_THAT(firstRow(columns, ORVT_Bilinear, 5), areNear({0, 0.9f, 1.9f, 2.9f, 3.9f}));
    // Only its weights of the clamped edges keep a spline from a straight line.
    EXPECT_NEAR(firstRow(columns, ORVT_Bicubic, 5)[2], 1.9f, 1e-5f);
    // Each result is the mean of the columns from x - 2 to x, with those left of the picture read
    // as column 0: x = 1 gives (0 + 0 + 1) / 3, and x = 4 gives (2 + 3 + 4) / 3 = 3.
    EXPECT_THAT(firstRow(columns, ORVT_BoxAverage, 5), areNear({0, 1.0f / 3, 1, 2, 3}));
}

// Weights that did not add up to 1 would change the flat colour, whether the picture shrinks to 1
// or grows to 9.
TEST(Resample, KeepsAFlatPictureInAnySize) {
    const auto flat = makeTexture(6, 4, [](float, float) { return Pixel{0.3f, 0.6f, 0.9f, 1}; });
    for (const auto mode : {ORVT_Bilinear, ORVT_Bicubic, ORVT_Smooth_Bicubic, ORVT_BoxAverage})
        for (const std::size_t size : {1, 3, 9}) {
            const TexturePointer destination = makeTexture(size, size);
            ResampleKernel(testQueue(), flat, destination, mode).process();
            for (const Pixel& pixel : readPixels(destination))
                EXPECT_THAT(pixel, isNear({0.3f, 0.6f, 0.9f, 1})) << mode << " " << size;
        }
    EXPECT_THROW(ResampleKernel(testQueue(), flat, flat, static_cast<ORVT_InterpolationMode>(4)),
                 std::out_of_range);
}
