/*
 * Draws a bright area with a purple edge and a separate purple area, runs CAReductionKernel in
 * place, and checks that only the edge loses colour.
 */
#include "processor/CAReduction.h"

#include "support/Gpu.h"

using namespace orvitone;

namespace {
constexpr int side = 48;
constexpr Pixel fringe{0.75f, 0.35f, 0.9f, 1};
constexpr Pixel flower{0.5f, 0.2f, 0.6f, 1};

/// A light with a purple edge against the dark, and something purple elsewhere.
Pixel at(const std::vector<Pixel>& pixels, int x) {
    return pixels[side / 2 * side + x];
}
std::vector<Pixel> reduced(float amount) {
    // Columns 0 to 19 are white, 20 and 21 fringe, 22 to 39 nearly black, and the rest flower.
    const auto picture = makeTexture(side, side, [](float x, float) {
        return x < 20 ? Pixel{1, 1, 1, 1} : x < 22 ? fringe : x < 40 ? Pixel{0.05f, 0.05f, 0.05f, 1} : flower;
    });
    State state;
    state.input.ca_reduction.amount.value = amount;
    CAReductionKernel(testQueue(), state).process(picture, picture);
    return readPixels(picture);
}
float chroma(const Pixel& pixel) {
    return std::max({pixel[0], pixel[1], pixel[2]}) - std::min({pixel[0], pixel[1], pixel[2]});
}
} // namespace

TEST(CAReduction, TakesTheColourFromFringesOnly) {
    const auto pixels = reduced(100);
    // The fringe has a chroma of 0.9 - 0.35 = 0.55, so less than 0.44 must remain.
    EXPECT_LT(chroma(at(pixels, 20)), 0.8f * chroma(fringe));
    EXPECT_THAT(at(pixels, 45), isNear(flower));
    EXPECT_THAT(at(reduced(0), 20), isNear(fringe));
}
