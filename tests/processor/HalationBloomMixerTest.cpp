/*
 * Checks the halation and bloom stages one at a time, then the mixer that applies both. The tests
 * paint a bright square on a dark frame, run one stage in place on it, and read single pixels
 * beside the light, on it or in a corner. The mixer's expected values are not fixed numbers: they
 * are put together from what the two single stages give in mask view.
 */
#include "processor/HalationBloomMixer.h"

#include "processor/Bloom.h"
#include "processor/Halation.h"
#include "support/Gpu.h"

using namespace orvitone;

namespace {
constexpr int side = 64;
constexpr std::size_t middle = side / 2 * side + side / 2;
// Row 32, column 37: five pixels from the centre, so just outside the light, which reaches four.
// The source is 0.05 here, and whatever exceeds that is glow.
constexpr std::size_t besideLight = middle + 5;
constexpr std::size_t corner = 0;

/// A white light of 8 pixels in the dark; `edge` of the frame's pixels are cut off all around.
TexturePointer light(int edge = 0) {
    // Adding `edge` turns a position in the cut texture back into one in the full frame, so the
    // light stays at the frame's centre. With edge 16 the texture is 32 pixels wide and its column
    // 21 is column 37 of the frame.
    return makeTexture(side - 2 * edge, side - 2 * edge, [edge](float x, float y) {
        const float distance = std::max(std::abs(x + edge - side / 2), std::abs(y + edge - side / 2));
        const float value = distance <= 4 ? 1 : 0.05f;
        return Pixel{value, value, value, 1};
    });
}

State lit() {
    State state;
    state.halation_options.enabled = state.bloom_options.enabled = true;
    state.halation_options.basic_size = state.bloom_options.basic_size = side;
    return state;
}

template <class Stage>
std::vector<Pixel> rendered(const State& state, const TexturePointer& source = light(),
                            std::shared_ptr<const ViewPortHolder> viewport = {}) {
    // The stage overwrites its source, so a texture must not be rendered twice. The default
    // argument is evaluated anew for each call and gives each one its own light.
    Stage stage(testQueue(), state);
    stage.set_viewport(std::move(viewport));
    stage.process(source, source); // as the film chain does
    return readPixels(source);
}
} // namespace

TEST(Halation, GlowsRedAroundLights) {
    // Red spreads most and green less, while blue keeps the source's 0.05.
    const Pixel glow = rendered<HalationKernel>(lit())[besideLight];
    EXPECT_GT(glow[0], glow[1] + 0.02f);
    EXPECT_GT(glow[1], 0.05f);
    EXPECT_NEAR(glow[2], 0.05f, 0.001f);

    State without = lit();
    without.halation_options.opacity.value = 0;
    EXPECT_THAT(rendered<HalationKernel>(without)[besideLight], isNear({0.05f, 0.05f, 0.05f, 1}));
    // Mask view shows the glow without the source, so an opacity of zero gives black here instead
    // of the dark 0.05 above.
    without.halation_options.mask_view.mode = true;
    EXPECT_THAT(rendered<HalationKernel>(without)[besideLight], isNear({0, 0, 0, 1}));
}

TEST(Halation, OfAnEvenSurfaceIsAWarmTint) {
    // Nine by nine pixels make index 40 the centre (4 * 9 + 4). The alpha of 0.5 has to come
    // through unchanged.
    const auto surface = [](float value) {
        return makeTexture(9, 9, [=](float, float) { return Pixel{value, value, value, 0.5f}; });
    };
    State state;
    EXPECT_THAT(rendered<HalationKernel>(state, surface(0.5f))[40],
                isNear({0.5074f, 0.5002f, 0.5f, 0.5f}, 0.0005f));
    EXPECT_THAT(rendered<HalationKernel>(state, surface(0.7f))[40],
                isNear({0.7156f, 0.7013f, 0.7f, 0.5f}, 0.0005f));
    state.halation_options.opacity.value = 100;
    state.halation_options.blue_compensation.value = 100;
    EXPECT_THAT(rendered<HalationKernel>(state, surface(0.7f))[40],
                isNear({0.7195f, 0.7016f, 0.6863f, 0.5f}, 0.0005f));
}

TEST(Halation, OfARegionIsThatOfTheFrame) {
    State state = lit();
    state.halation_options.local_diffusion.value = 40;
    const math::float2 pixels = {side, side}, region = {side / 2, side / 2};
    const auto viewport = std::make_shared<ViewPortHolder>(math::float2{0.25f, 0.25f},
                                                           math::float2{0.5f, 0.5f}, pixels, region);
    const Pixel frame = rendered<HalationKernel>(state)[besideLight];
    // Row 16, column 21 of the 32 pixel wide region. With the 16 pixels cut off on each side that
    // is row 32, column 37 of the frame, the same point as besideLight.
    const std::size_t sameInRegion = (side / 4) * (side / 2) + side / 4 + 5;
    EXPECT_THAT(rendered<HalationKernel>(state, light(side / 4), viewport)[sameInRegion],
                isNear(frame, 0.002f));
}

TEST(Bloom, GlowsAroundLightsButNotOnThem) {
    const auto pixels = rendered<FilmBloomKernel>(lit());
    EXPECT_GT(pixels[besideLight][0], 0.06f);
    EXPECT_GT(pixels[besideLight][0], pixels[corner][0]);
    // The light is already at 1 and must stay there, although its surroundings gain from the glow.
    EXPECT_THAT(pixels[middle], isNear({1, 1, 1, 1}, 0.001f));

    State without = lit();
    without.bloom_options.impact.value = 0;
    EXPECT_THAT(rendered<FilmBloomKernel>(without)[besideLight], isNear({0.05f, 0.05f, 0.05f, 1}));
}

TEST(HalationBloomMixer, CombinesTheEffectsOfOneSource) {
    // In mask view each stage returns its effect alone, without the source, so the two readings
    // can be added up or compared below.
    State masks = lit();
    masks.halation_options.mask_view.mode = masks.bloom_options.mask_view.mode = true;
    const float source = 0.05f;
    const float halation = rendered<HalationKernel>(masks)[besideLight][0];
    const float bloom = rendered<FilmBloomKernel>(masks)[besideLight][0];
    // Without a mask the effects add to the source. One mask hides the source and the other
    // effect, and two masks show the larger of both. The mask of a disabled effect is ignored:
    // with bloom off, its mask still leaves source + halation.
    const struct {
        bool hasHalation, hasBloom, halationMask, bloomMask;
        float expected;
    } cases[] = {
        {true, true, false, false, source + halation + bloom},
        {true, true, true, false, halation},
        {true, true, false, true, bloom},
        {true, true, true, true, std::max(halation, bloom)},
        {true, false, false, true, source + halation},
        {true, false, true, true, halation},
        {false, true, true, false, source + bloom},
        {false, true, false, true, bloom},
        {false, false, true, true, source},
    };
    for (const auto& test : cases) {
        State state = lit();
        state.halation_options.enabled = test.hasHalation;
        state.bloom_options.enabled = test.hasBloom;
        state.halation_options.mask_view.mode = test.halationMask;
        state.bloom_options.mask_view.mode = test.bloomMask;
        // The address difference gives the index of the failing case.
        EXPECT_NEAR(rendered<HalationBloomMixer>(state)[besideLight][0], test.expected, 0.001f)
            << "case " << &test - cases;
    }
}
