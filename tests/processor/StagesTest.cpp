/*
 * Checks the colour stages and the gate weave on tiny pictures. Most of it is a table: each case
 * edits a default state, sends one colour through one stage and compares the centre pixel with
 * numbers worked out beforehand. Separate tests follow for what a single colour can't show, such
 * as a gate that covers part of the picture or the picture moving and turning. All of them run the
 * stage in place.
 */
#include "processor/ColorHead.h"
#include "processor/FilmCompression.h"
#include "processor/FilmExpand.h"
#include "processor/FilmPrint.h"
#include "processor/FilmProfile.h"
#include "processor/FilmSaturation.h"
#include "processor/GateWeave.h"
#include "processor/SourceBoost.h"
#include "processor/WhiteBalance.h"
#include "support/Gates.h"

using namespace orvitone;

namespace {
// The three channels differ, so swapped or mixed channels show up, and the alpha of 0.5 reveals
// whether a stage keeps it.
constexpr Pixel skin{0.7f, 0.5f, 0.3f, 0.5f};

Pixel grey(float value, float alpha = 1) {
    return {value, value, value, alpha};
}

/// What a stage makes of a picture of one colour, in place as the film chain runs it.
template <class Stage>
Pixel result(const State& state, const Pixel& color) {
    const auto picture = makeTexture(3, 3, [&](float, float) { return color; });
    Stage(testQueue(), state).process(picture, picture);
    // Index 4 is the centre of the three by three pixels, away from the borders.
    return readPixels(picture)[4];
}

struct Case {
    const char* name;
    // Holds an instance of result<Stage>. A plain function pointer is enough, since result
    // captures nothing, and it lets stages of different types share one table.
    Pixel (*stage)(const State&, const Pixel&);
    // Applied to a new default state, so no case sees the settings of another.
    std::function<void(State&)> edit;
    Pixel color;
    Pixel expected;
    float tolerance = 0.001f;
};
} // namespace

TEST(Stages, GiveTheirColours) {
    // The first case adds one stop, which doubles the light: 0.7 and 0.5 stop at 1, while 0.3
    // becomes 0.6. With saturation at 50 a quarter of the colour is left, so the 0.2 between red
    // and green shrinks to 0.05 (0.5778 - 0.5278). Film saturation and compression return an alpha
    // of 1 even for a source with 0.5.
    const Case cases[] = {
        {"exposure",
         result<SourceBoost>,
         [](State& s) { s.input.camera.exposure.compensation = 1; },
         skin,
         {1, 1, 0.6f, 0.5f}},
        {"developer at rest", result<SourceBoost>, [](State& s) { s.input.developer.enabled = true; }, skin,
         skin},
        {"contrast",
         result<SourceBoost>,
         [](State& s) {
             // The contrast turns about 0.5, which stays put: 0.25 falls to 0 and 0.6 rises to
             // 0.7483.
             s.input.developer.enabled = true;
             s.input.developer.contrast.value = 100;
         },
         {0.25f, 0.5f, 0.6f, 1},
         {0, 0.5f, 0.7483f, 1}},
        {"flat, from beyond white", result<SourceBoost>,
         [](State& s) {
             // The source of 2 lies beyond white and has to end at 1 even with the lowest
             // contrast.
             s.input.developer.enabled = true;
             s.input.developer.contrast.value = -100;
         },
         grey(2), grey(1)},
        {"white balance at rest", result<WBKernel>, [](State&) {}, skin, skin},
        {"warm",
         result<WBKernel>,
         [](State& s) { s.input.wb.temperature.value = 100; },
         grey(0.5f),
         {0.610f, 0.494f, 0.326f, 1}},
        {"cool",
         result<WBKernel>,
         [](State& s) { s.input.wb.temperature.value = -100; },
         grey(0.5f),
         {0.288f, 0.539f, 1, 1}},
        {"magenta",
         result<WBKernel>,
         [](State& s) { s.input.wb.tint.value = 100; },
         grey(0.5f),
         {0.608f, 0.457f, 0.653f, 1}},
        {"saturated", result<FilmSaturationKernel>, [](State&) {}, skin, {0.7f, 0.5f, 0.3f, 1}},
        {"a quarter of the colour",
         result<FilmSaturationKernel>,
         [](State& s) { s.print_options.saturation.value = 50; },
         skin,
         {0.5778f, 0.5278f, 0.4778f, 1}},
        {"levels",
         result<FilmExpandKernel>,
         [](State& s) {
             // Levels stretch the range between both points to the full one: (0.5 - 0.1) / 0.8 =
             // 0.5, and 0.1 and 0.9 become 0 and 1. When both points meet at 30, as in the next
             // case, the stretch becomes a step: 0.3 gives 0 and 0.31 gives 1.
             s.expand.blacks.value = 10;
             s.expand.whites.value = 90;
         },
         {0.1f, 0.5f, 0.9f, 0.5f},
         {0, 0.5f, 1, 0.5f}},
        {"levels without a range",
         result<FilmExpandKernel>,
         [](State& s) { s.expand.blacks.value = s.expand.whites.value = 30; },
         {0.3f, 0.31f, 0.2f, 1},
         {0, 1, 0, 1}},
        {"film curve", result<FilmNormalizeKernel>, [](State&) {}, grey(0.5f), grey(0.5465f)},
        {"no profile", result<FilmProfileKernel>, [](State&) {}, skin, skin},
        {"neutral print",
         result<FilmPrintKernel>,
         [](State&) {},
         {1.5f, 0.5f, -1, 0.5f},
         {1.5f, 0.5f, -1, 0.5f}},
        {"print exposed by half a stop less", result<FilmPrintKernel>,
         [](State& s) { s.print_options.exposure = -0.5f; }, grey(0.5f, 0.5f),
         grey((0.5f + 0.3505f) / 2, 0.5f)},
        {"overexposed beyond the curves",
         result<FilmPrintKernel>,
         [](State& s) { s.print_options.exposure = 9; },
         {1.6f, 0.5f, 0, 1},
         {1, 0.7827f, 0, 1}},
        {"print contrast",
         result<FilmPrintKernel>,
         [](State& s) { s.print_options.tonal_contrast.value = 50; },
         {0.25f, 0.5f, 0.75f, 1},
         {0.0673f, 0.5f, 0.9327f, 1}},
        {"print colour density",
         result<FilmPrintKernel>,
         [](State& s) { s.print_options.color_density.value = 100; },
         skin,
         {0.7031f, 0.4664f, 0.2296f, 0.5f}},
        {"print film",
         result<FilmPrintKernel>,
         [](State& s) { s.print_options.print_film_emulation = true; },
         {0, 0.5f, 1, 1},
         {0.0516f, 0.4946f, 0.9376f, 1}},
        {"shadows pass the compression", result<FilmCompression>, [](State&) {}, grey(0), grey(0)},
        {"highlights don't", result<FilmCompression>, [](State&) {}, grey(0.8f, 0.5f), grey(0.7149f)},
        {"colour head at rest", result<ColorHeadKernel>, [](State&) {}, skin, skin, 0.003f},
        {"cyan filter",
         result<ColorHeadKernel>,
         [](State& s) {
             // Without preserved exposure the filter brightens grey as a whole: red climbs most,
             // from 0.4 to 0.6954, but green and blue rise too.
             s.print_options.color_head.cyan.value = 50;
             s.print_options.color_head.preserve_exposure.value = 0;
         },
         grey(0.4f),
         {0.6954f, 0.4680f, 0.4275f, 1},
         0.003f},
        {"cyan filter that keeps the density",
         result<ColorHeadKernel>,
         [](State& s) {
             // With the density kept, the bright red channel goes up from 0.9 to 0.9991 while the
             // darker green and blue go down.
             s.print_options.color_head.cyan.value = 50;
             s.print_options.color_head.preserve_density = true;
         },
         {0.9f, 0.5f, 0.1f, 0.5f},
         {0.9991f, 0.4581f, 0.0561f, 0.5f}},
        {"split toning",
         result<ColorHeadKernel>,
         [](State& s) {
             // Each tonal range gets its own setting, with shadows and highlights at opposite
             // signs. On this colour red falls from 0.7 to 0.6383 and blue rises from 0.3 to
             // 0.4059.
             s.print_options.toning.enabled = true;
             s.print_options.toning.shadows.value = 100;
             s.print_options.toning.midtones.value = -50;
             s.print_options.toning.highlights.value = -100;
         },
         skin,
         {0.6383f, 0.5192f, 0.4059f, 0.5f}},
    };
    for (const Case& test : cases) {
        State state;
        test.edit(state);
        // The colour head cases allow 0.003 instead of 0.001. The name tells which row of the
        // table failed.
        EXPECT_THAT(test.stage(state, test.color), isNear(test.expected, test.tolerance)) << test.name;
    }
}

TEST(Stages, ColourHeadKeepsLightnessAndWhatTheGateCovers) {
    State state;
    state.print_options.color_head.magenta.value = 50;
    const auto picture = makeTexture(2, 2, [](float, float) { return grey(0.5f); });
    ColorHeadKernel head(testQueue(), state);
    // The gate covers the left column only and must be set before processing. Pixel 0 therefore
    // keeps its grey, while pixel 1 gets the filter's green shift.
    head.set_gate(makeGate(2, [](int x) { return x == 0; }));
    head.process(picture, picture);
    const auto pixels = readPixels(picture);
    EXPECT_THAT(pixels[0], isNear(grey(0.5f), 1e-4f));
    EXPECT_GT(pixels[1][1], pixels[1][0] + 0.05f);
}

TEST(Stages, GateWeaveMovesThePictureAndKeepsTheBorder) {
    State state;
    state.gate_weave.translate_x = 0.25f;
    const auto picture = makeTexture(8, 4, [](float x, float) { return grey(x); });
    GateWeaveKernel(testQueue(), state).process(picture, picture);
    auto row = readChannel(picture);
    // Four rows are read back and the first is enough, because the picture only changes along x.
    row.resize(8);
    // Each value is the source column that was read. The first, 1.5, lies halfway between columns
    // 1 and 2, so sampling interpolates. The last two would read past the right edge and repeat
    // its value of 7.
    EXPECT_THAT(row, areNear({1.5f, 2.5f, 3.5f, 4.5f, 5.5f, 6.5f, 7, 7}));
}

TEST(Stages, GateWeaveTurnsThePictureAboutItsCentre) {
    State state;
    // A quarter turn in radians. The gradient that ran along x now runs down the column.
    state.gate_weave.angle = std::acos(0.0f);
    const auto picture = makeTexture(8, 4, [](float x, float) { return grey(x); });
    GateWeaveKernel(testQueue(), state).process(picture, picture);
    const auto pixels = readChannel(picture);
    for (std::size_t row = 0; row < 4; ++row)
        EXPECT_NEAR(pixels[row * 8 + 4], static_cast<float>(row) + 1.5f, 0.001f) << row;
}
