/*
 * Lays dust on plain pictures and reads the red channel back, so whatever differs from the
 * background is damage. Unfrozen damage changes with each render, so those tests look only at
 * sums, means or inequality. Frozen damage depends on the seed and can be compared texel by texel,
 * also through a viewport.
 */
#include "processor/FilmDamage.h"
#include "support/Gates.h"

#include <numeric>

using namespace orvitone;

namespace {

constexpr std::size_t size = 200;

Pixel grey(float value) {
    return {value, value, value, 1};
}

/// Much large dust, since the pictures are small.
State dusty() {
    State state;
    state.film_damage.damage_types.resize(1);
    states::PatchState& dust = state.film_damage.damage_types[0];
    dust.amount.value = 60;
    dust.size_balance.value = dust.scale.value = 100;
    return state;
}

std::vector<float> damaged(const State& state, float background, const FilmGate& gate = {},
                           std::shared_ptr<const ViewPortHolder> viewport = {}) {
    // A viewport here shows half the frame in each direction, so the picture is half as wide and
    // high and the scale stays the same.
    const std::size_t side = viewport ? size / 2 : size;
    const auto picture = makeTexture(side, side, [&](float, float) { return grey(background); });
    FilmDamageKernel damage(testQueue(), state);
    damage.set_viewport(std::move(viewport));
    damage.set_gate(gate);
    damage.process(picture, picture);
    EXPECT_THAT(readChannel(picture, 3), testing::Each(1));
    return readChannel(picture);
}

float mean(const std::vector<float>& values) {
    return std::accumulate(values.begin(), values.end(), 0.0f) / float(values.size());
}

} // namespace

TEST(FilmDamage, ScattersBrightAndDarkPatches) {
    State state = dusty();
    EXPECT_GT(mean(damaged(state, 0)), 0);
    const auto other = damaged(state, 0);
    // Without freeze, two renders of the same state must differ.
    EXPECT_NE(damaged(state, 0), other);

    state.film_damage.damage_types[0].negative_balance.value = 100;
    EXPECT_LT(mean(damaged(state, 1)), 1);

    state.film_damage.damage_types[0].amount.value = 0;
    EXPECT_THAT(damaged(state, 0), testing::Each(0));
}

TEST(FilmDamage, SparesThePerforations) {
    const auto result = damaged(dusty(), 0, makeGate(size, [](int x) { return x >= int(size) / 2; }));
    float left = 0, right = 0;
    // The index modulo size is the column, so this adds up the left and right halves apart. The
    // limits apply to sums over 20000 texels, which makes 0.01 on the right next to nothing.
    for (std::size_t i = 0; i < result.size(); ++i)
        (i % size < size / 2 ? left : right) += result[i];
    EXPECT_GT(left, 0.1f);
    EXPECT_LT(right, 0.01f);
}

TEST(FilmDamage, StaysInPlaceWhenFrozen) {
    State state = dusty();
    state.film_damage.freeze = true;
    const auto frame = damaged(state, 0);
    EXPECT_GT(mean(frame), 0);
    State other = state;
    other.film_damage.seed = 1;
    EXPECT_NE(damaged(other, 0), frame);
    // Rendering another seed in between shows that a frozen frame depends on its state and not on
    // the render before it.
    EXPECT_EQ(damaged(state, 0), frame);

    // A quarter of the frame shows the patches that lie there.
    const auto quarter =
        damaged(state, 0, {},
                std::make_shared<ViewPortHolder>(math::float2{0.5f, 0.5f}, math::float2{0.5f, 0.5f},
                                                 math::float2{size, size}, math::float2{size / 2, size / 2}));
    std::vector<float> expected;
    // Copies columns 100 to 199 of rows 100 to 199, the lower right quarter that the viewport
    // covers.
    for (std::size_t y = size / 2; y < size; ++y)
        expected.insert(expected.end(), frame.begin() + y * size + size / 2, frame.begin() + (y + 1) * size);
    EXPECT_THAT(quarter, areNear(expected, 0.01f));
}

TEST(FilmDamage, LiesWhereItDidInEarlierVersions) {
    State state = dusty();
    state.film_damage.freeze = true;
    state.film_damage.seed = 1;
    const auto frame = damaged(state, 0);
    // The centre of the dust, as the mean position weighted by brightness. The background is
    // black, so only the patches carry weight.
    std::array<float, 2> centre{};
    for (std::size_t i = 0; i < frame.size(); ++i) {
        centre[0] += frame[i] * float(i % size);
        centre[1] += frame[i] * float(i / size);
    }
    const float sum = std::accumulate(frame.begin(), frame.end(), 0.0f);
    // These numbers pin the layout that seed 1 gives. A change in how patches are placed, or in
    // the order in which random numbers are drawn, would move the dust in frozen pictures and fail
    // here.
    EXPECT_NEAR(centre[0] / sum, 86.07f, 0.5f);
    EXPECT_NEAR(centre[1] / sum, 91.08f, 0.5f);
}
