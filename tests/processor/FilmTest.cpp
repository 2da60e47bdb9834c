/*
 * Tests the whole chain of stages that Film runs from a source to a destination. Most tests start
 * from a state with the main stages off and switch on only what they need, so a difference can be
 * traced to one stage. Others compare two ways to the same picture: in strips or at once, on the
 * CPU or as on a graphics card. Grain draws from the shared filmRandom(), so it has to be seeded
 * anew before each render that is compared.
 */
#include "processor/Film.h"
#include "processor/Grain.h"
#include "processor/HalationBloomMixer.h"
#include "processor/Random.h"
#include "processor/Vignette.h"
#include "support/Gpu.h"

using namespace orvitone;
using processor::Film;

namespace {
// Small values with simple fractions: texel 1 is (0.125, 0, 0.5) and texel 5, in the second row,
// is (0.125, 0.125, 0.5). The tests below rely on these.
TexturePointer picture() {
    return makeTexture(4, 3, [](float x, float y) { return Pixel{x / 8, y / 8, 0.5f, 1}; });
}

/// All stages are there, none works.
State quietState() {
    State state;
    state.film.enabled = state.print_options.enabled = state.grain_options.enabled = state.expand.enabled =
        false;
    return state;
}

/// Of one stage, which tells that it takes more memory than any machine has.
struct GreedyChain : processor::StageChain {
    struct Greedy : VignetteKernel {
        using VignetteKernel::VignetteKernel;
        // 2 to the power of 50 bytes, a pebibyte.
        std::size_t memory(std::size_t) const override { return std::size_t{1} << 50; }
        // The chain must add up the memory and throw before any stage starts, so reaching this
        // point is a failure in itself.
        void work() override { ADD_FAILURE() << "It has begun to work"; }
    };
    GreedyChain()
        : StageChain(testQueue(), false) {
        // The condition is true for every state, so the update below switches the stage on.
        stage<Greedy>({}, true, [](const State&) { return true; });
        update({}, nullptr);
    }
};
} // namespace

TEST(Film, LeavesThePictureWhenNoStageWorks) {
    const auto source = picture();
    const auto destination = makeTexture(4, 3);
    Film(testQueue(), quietState(), source, destination).process();
    EXPECT_THAT(readChannel(destination), areNear(readChannel(source)));
}

TEST(Film, SwitchesItsStagesByTheState) {
    const auto source = picture();
    const auto destination = makeTexture(4, 3);
    State state = quietState();
    Film film(testQueue(), state, source, destination);

    state.expand.enabled = true;
    state.expand.whites.value = 50;
    film.update(state);
    film.process();
    // Whites at 50 double the values here: (0.125, 0, 0.5) becomes (0.25, 0, 1).
    EXPECT_THAT(readPixels(destination)[1], isNear({0.25f, 0, 1, 1}));

    // Back to the plain source values: each process() starts from the source again and not from
    // its last result.
    film.update(quietState());
    film.process();
    EXPECT_THAT(readPixels(destination)[1], isNear({0.125f, 0, 0.5f, 1}));
}

TEST(Film, BlendsWithItsCurrentSource) {
    State state = quietState();
    // At opacity 0 only the source remains in the result, which shows which source the blend uses.
    // The picture given to the constructor would leave (0.125, 0.125, 0.5) at texel 5 instead of
    // white.
    state.output.opacity.value = 0;
    const auto destination = makeTexture(4, 3);
    Film film(testQueue(), state, picture(), destination);
    film.set_source(makeTexture(4, 3, [](float, float) { return Pixel{1, 1, 1, 1}; }));
    film.process();
    EXPECT_THAT(readPixels(destination)[5], isNear({1, 1, 1, 1}));
}

TEST(Film, BlendsWithWhatItOverwrites) {
    State state = quietState();
    state.expand.enabled = true;
    state.expand.whites.value = 50;
    state.output.opacity.value = 0;
    // Source and destination are one texture. The blend at opacity 0 can restore the picture only
    // if its original content is kept before the stages write over it.
    const auto both = picture();
    Film(testQueue(), state, both, both).process();
    EXPECT_THAT(readChannel(both), areNear(readChannel(picture())));
}

TEST(Film, TakesPicturesOfOnePixelWidthOrHeight) {
    State state;
    state.input.ca_reduction.enabled = state.halation_options.enabled = state.bloom_options.enabled =
        state.vignette_options.enabled = state.output.false_colors.enabled =
            state.output.clipping_colors.enabled = true;
    // The wide effects work on a picture reduced to their basic size: here that leaves less than a pixel.
    for (const auto& [width, height] : {std::pair{1, 1}, {1, 40}, {40, 1}, {2, 4000}}) {
        const auto picture = makeTexture(width, height, [](float, float) {
            return Pixel{0.5f, 0.5f, 0.5f, 1};
        });
        const auto destination = makeTexture(width, height);
        processor::Film(testQueue(), state, picture, destination).process();
        // A division by a size that was rounded down to zero would show up as infinity or NaN.
        EXPECT_TRUE(std::ranges::all_of(readChannel(destination), [](float v) { return std::isfinite(v); }))
            << width << " x " << height;
    }
}

TEST(Film, HasNoSeamsBetweenItsStrips) {
    State state = quietState();
    state.grain_options.enabled = state.halation_options.enabled = state.bloom_options.enabled =
        state.vignette_options.enabled = true;
    // A pattern that changes from texel to texel, so that a strip shifted by a single row would be
    // noticed.
    const auto source = makeTexture(1000, 8000, [](float x, float y) {
        const float value = std::fmod(x * 7 + y * 13, 101.0f) / 101;
        return Pixel{value, value * value, 1 - value, 1};
    });
    const auto inStrips = makeTexture(1000, 8000), atOnce = makeTexture(1000, 8000);
    for (const std::int32_t film : {0, 1}) {
        state.grain_options.resolution_type = film;
        // Both ways must draw the same random numbers, so the generator starts at the same seed
        // here and again below.
        filmRandom().seed(1);
        Film(testQueue(), state, source, inStrips).process();

        filmRandom().seed(1);
        // The same stages by hand, each over the whole picture. The order has to match the one in
        // Film: light effects first, then vignette, and grain last.
        HalationBloomMixer(testQueue(), state).process(source, atOnce);
        VignetteKernel(testQueue(), state).process(atOnce, atOnce);
        FilmGrainKernel(testQueue(), state).process(atOnce, atOnce);
        EXPECT_TRUE(std::ranges::equal(readChannel(inStrips), readChannel(atOnce), [](float a, float b) {
            return std::abs(a - b) < 1e-4f;
        })) << film;
    }
}

TEST(Film, LooksTheSameInAnyStripsAndOnGraphicsCards) {
    // Each edit switches on another mix of stages, so that together they cover the effects that
    // reach beyond a strip's edge and those that depend on the position in the frame.
    const auto looks = std::to_array<void (*)(State&)>({
        [](State& s) {
            s.input.enabled = s.input.ca_reduction.enabled = s.input.developer.enabled = true;
            s.film_compression.enabled = s.halation_options.enabled = s.bloom_options.enabled = true;
            s.halation_options.smoothness.value = 100;
            s.halation_options.basic_size = 61;
            s.vignette_options.enabled = true;
        },
        [](State& s) {
            s.overscan.enabled = s.overscan.static_gate = s.vignette_options.enabled = true;
            s.overscan.film_orientation = 1;
            s.print_options.exposure = 0.5f;
            s.print_options.color_head.enabled = true;
            s.print_options.color_head.cyan.value = 30;
            s.grain_options.enabled = false; // the first choice of a gate takes random numbers from it
        },
        [](State& s) {
            s.grain_options.resolution_type = 1;
            s.film_damage.enabled = s.gate_weave.enabled = true;
            s.gate_weave.build = true;
            s.gate_weave.angle = 0.1f;
            s.output.opacity.value = 70;
        },
        [](State& s) { // softened so far that it needs a reduced copy
            s.grain_options.resolution_type = 1;
            s.grain_options.canvas_size = {8, 6};
            s.grain_options.resolution_factor.value = 0;
            s.overscan.enabled = s.overscan.static_gate = true;
            s.output.false_colors.enabled = true;
        },
    });
    const auto render = [](const State& state, int longestSide) {
        // What lies beyond its bright border would change the light.
        const auto source = makeTexture(83, 61, [](float x, float y) {
            // Columns 0, 1, 81 and 82 are white, as are rows 0, 1, 59 and 60.
            const bool isInside = x > 1 && x < 81 && y > 1 && y < 59;
            const float value = isInside ? std::fmod(x * 7 + y * 13, 101.0f) / 101 : 1;
            return Pixel{value, value * value, isInside ? 1 - value : 1, 1};
        });
        const auto destination = makeTexture(83, 61);
        filmRandom().seed(1);
        Film film(testQueue(), state, source, destination);
        // The picture is 83 by 61, so a limit of 100 leaves it in one piece and 30 forces it into
        // strips.
        film.limit_strips(longestSide);
        film.process();
        return readChannel(destination);
    };
    for (const auto& edit : looks) {
        State state;
        edit(state);
        // The reference has to be rendered before AsOnGraphicsCard exists. That object lasts to
        // the end of the round, so the next look gets its reference on the CPU again.
        const std::vector<float> onCpu = render(state, 100);
        EXPECT_THAT(render(state, 30), areNear(onCpu, 1e-4f));
        const AsOnGraphicsCard card;
        // Graphics card results may differ by four steps of 8 bits, while strips on the CPU must
        // agree to 0.0001.
        EXPECT_THAT(render(state, 100), areNear(onCpu, 4.0f / 255));
        EXPECT_THAT(render(state, 30), areNear(onCpu, 4.0f / 255));
    }
}

TEST(Film, RefusesAPictureBeforeItTakesMoreMemoryThanThereIs) {
    EXPECT_THROW(GreedyChain().process(picture(), picture()), texture::memory_exception);
    // The same refusal has to hold on the path for graphics cards.
    const AsOnGraphicsCard card;
    EXPECT_THROW(GreedyChain().process(picture(), picture()), texture::memory_exception);
}

TEST(Film, SparesThePerforationsOfTheGate) {
    State state = quietState();
    state.overscan.enabled = true;
    state.overscan.id = "film_gates_super_8mm_133";
    state.print_options.color_head.enabled = true;
    state.print_options.color_head.cyan.value = 50;
    // Without preserved exposure the colour head changes the brightness of the frame, so the frame
    // and the hole are easy to tell apart.
    state.print_options.color_head.preserve_exposure.value = 0;
    const auto picture = makeTexture(300, 200, [](float, float) { return Pixel{0.2f, 0.2f, 0.2f, 1}; });
    Film(testQueue(), state, picture, picture).process();
    const auto pixels = readPixels(picture);
    // Row 100 at column 33 lies in a perforation, column 150 in the middle of the frame. From the
    // same 0.2, red falls below 0.05 in the hole and rises above 0.4 in the frame.
    const Pixel& hole = pixels[100 * 300 + 33];
    const Pixel& frame = pixels[100 * 300 + 150];
    EXPECT_LT(hole[0], 0.05f);
    EXPECT_GT(frame[0], 0.4f);
}

TEST(Film, FinishesWhateverNumbersAnEditHolds) {
    const auto source = picture();
    const auto destination = makeTexture(4, 3);
    // Each edit puts one value outside what a stage can use directly: an empty range, a size or
    // maximum of zero, or a huge negative number.
    for (const auto& damage : std::initializer_list<void (*)(State&)>{
             [](State& s) { s.input.ca_reduction.details.max = s.input.ca_reduction.details.min; },
             [](State& s) { s.halation_options.basic_size = 0; },
             [](State& s) { s.halation_options.exposure.high.value = -1e10f; },
             [](State& s) { s.bloom_options.bloom.diffusion_amount.max = 0; },
             [](State& s) { s.grain_options.resolution_factor.value = -1e9f; }}) {
        State state;
        state.input.ca_reduction.enabled = state.halation_options.enabled = state.bloom_options.enabled =
            true;
        damage(state);
        Film(testQueue(), state, source, destination).process();
        // Only alpha is checked, since such numbers give no colour worth expecting. A NaN would
        // fail too, as it equals nothing.
        EXPECT_EQ(readPixels(destination)[0][3], 1);
    }
}
