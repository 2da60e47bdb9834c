/*
 * Checks the vignette on an even grey picture, where each change of value comes from the stage.
 * The tests compare single rows with the formula, with the same row of a larger frame, and with
 * the shape shown during a move.
 */
#include "processor/Vignette.h"

#include "support/Gpu.h"

using namespace orvitone;

namespace {
/// One row of a grey picture.
std::vector<float> rowOf(const State& state, std::size_t width, std::size_t height, std::size_t row,
                         std::shared_ptr<const ViewPortHolder> viewport = {}) {
    const auto picture = makeTexture(width, height, [](float, float) { return Pixel{0.5f, 0.5f, 0.5f, 1}; });
    VignetteKernel vignette(testQueue(), state);
    vignette.set_viewport(std::move(viewport));
    vignette.process(picture, picture);
    const std::vector<float> values = readChannel(picture);
    // Cuts one row out of values stored row after row, so `row` must be below the height.
    return {values.begin() + row * width, values.begin() + (row + 1) * width};
}
} // namespace

TEST(Vignette, DarkensTowardsTheCorners) {
    const State state;
    const float stop = std::exp2(-0.25f);
    // Odd sizes put pixel 150 of row 100 exactly at the centre. Even there a little darkening is
    // left: 0.5 * (1 - 0.1591 * 0.15625) is about 0.4876, against 0.4376 in the corner.
    const std::vector<float> row = rowOf(state, 301, 201, 100);
    EXPECT_NEAR(row[150], 0.5f * (1 + (stop - 1) * 0.15625f), 1e-4f);
    EXPECT_NEAR(rowOf(state, 301, 201, 0)[0], 0.5f * (1 + (stop - 1) * 0.785f), 1e-3f);
    EXPECT_FLOAT_EQ(row[0], row[300]);
}

TEST(Vignette, OfARegionIsThatOfTheFrame) {
    State state;
    state.vignette_options.position.coord = {0.3f, -0.2f};
    state.vignette_options.ratio.value = 50;
    const std::vector<float> frame = rowOf(state, 24, 16, 6);
    const auto viewport = std::make_shared<ViewPortHolder>(
        math::float2{0.25f, 0.25f}, math::float2{0.5f, 0.5f}, math::float2{24, 16}, math::float2{12, 8});
    // The region starts at a quarter of the frame, column 6 and row 4. Its row 2 is therefore row
    // 6 of the frame, and its 12 columns are 6 to 17.
    EXPECT_THAT(rowOf(state, 12, 8, 2, viewport), areNear({frame.begin() + 6, frame.begin() + 18}));
}

TEST(Vignette, ShowsItsShapeWhileItMoves) {
    State state;
    state.vignette_options.position.in_progress = true;
    state.vignette_options.opacity.value = 10;
    // While the position changes, the area outside drops to an eighth of the grey (0.5 / 8 =
    // 0.0625) with a hard edge, although the opacity is only 10.
    EXPECT_THAT(rowOf(state, 8, 4, 2), areNear({0.0625f, 0.0625f, 0.5f, 0.5f, 0.5f, 0.5f, 0.0625f, 0.0625f}));
}
