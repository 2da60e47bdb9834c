/*
 * Checks how the overscan stage frames a picture with a film gate and how it keeps a later stage
 * off the perforations. Most tests go through scan(), which returns the framed picture together
 * with a mask measured on a colour head that received the gate. The tests read both at fractions
 * of the frame and compare gates, offsets, orientations and extreme settings.
 */
#include "processor/Overscan.h"
#include "processor/ColorHead.h"
#include "support/Gpu.h"

using namespace orvitone;

namespace {

constexpr std::size_t width = 300;
constexpr std::size_t height = 200;

/// Read at fractions of its size.
struct Scan {
    std::vector<Pixel> picture;
    std::vector<float> mask; ///< how much of its change a later stage makes

    // Green is the channel that tells the halves of the test picture apart, 1 on the left and 0.5
    // on the right.
    float luma(float x, float y) const { return picture.at(index(x, y))[1]; }
    float maskAt(float x, float y) const { return mask.at(index(x, y)); }

private:
    static std::size_t index(float x, float y) {
        // Both products are cut to whole pixels before they are combined: (0.11, 0.5) is row 100,
        // column 33. Fractions must stay below 1, since x = 1 would land on the next row.
        return std::size_t(y * height) * width + std::size_t(x * width);
    }
};

/// A white picture with a dark right half in the gate.
Scan scan(const std::function<void(State&)>& edit) {
    State state;
    edit(state);
    const auto picture = makeTexture(width, height, [](float x, float) {
        return Pixel{1, x < width / 2 ? 1.0f : 0.5f, 1, 1};
    });
    State filtered;
    // The filter only has to change grey visibly, so that its effect can be measured. How strong
    // it is cancels out in the division below.
    filtered.print_options.color_head.magenta.value = 50;
    const auto head = std::make_shared<ColorHeadKernel>(testQueue(), filtered);
    const auto makeGrey = [] {
        return makeTexture(width, height, [](float, float) { return Pixel{0.5f, 0.5f, 0.5f, 1}; });
    };
    const auto whole = makeGrey(), spared = makeGrey();
    // This must run before the overscan stage hands its gate to the head, because it measures the
    // full change with nothing spared.
    head->process(whole, whole);
    OverscanKernel overscan(testQueue(), state);
    // The list holds an empty receiver as well, which the stage has to pass over.
    overscan.set_gate_receivers({nullptr, head});
    overscan.process(picture, picture);
    // The same head runs again, now with the gate it got while the overscan was processed.
    head->process(spared, spared);

    Scan result{readPixels(picture), readChannel(spared)};
    // The change of an uncovered pixel is the unit of the mask: 1 means the head worked fully, 0
    // that it left the grey of 0.5 as it was.
    const float change = readChannel(whole)[0] - 0.5f;
    for (float& value : result.mask)
        value = (value - 0.5f) / change;
    return result;
}

} // namespace

TEST(Overscan, FramesThePictureAndMasksThePerforations) {
    // One hole in the middle of the left edge.
    const auto super8 = [](State& state) { state.overscan.id = "film_gates_super_8mm_133"; };
    constexpr float hole = 0.11f;

    const Scan usual = scan(super8);
    EXPECT_FLOAT_EQ(usual.luma(0.45f, 0.5f), 1);
    EXPECT_FLOAT_EQ(usual.luma(0.7f, 0.5f), 0.5f);
    // This far right lies outside the picture window, so it is darker than even the dark half of
    // 0.5.
    EXPECT_LT(usual.luma(0.97f, 0.5f), 0.3f);
    EXPECT_LT(usual.maskAt(hole, 0.5f), 0.1f);
    // Same column but above the hole, where the film is solid and the head works fully.
    EXPECT_NEAR(usual.maskAt(hole, 0.2f), 1, 0.001f);
    EXPECT_NEAR(usual.maskAt(0.5f, 0.5f), 1, 0.001f);
    EXPECT_NEAR(usual.maskAt(1 - hole, 0.5f), 1, 0.001f);

    const Scan flipped = scan([&](State& state) {
        super8(state);
        state.overscan.flip = true;
    });
    EXPECT_NEAR(flipped.maskAt(hole, 0.5f), 1, 0.001f);
    // Flipping takes the hole to the mirrored place on the right, 1 - 0.11 = 0.89 of the width.
    EXPECT_LT(flipped.maskAt(1 - hole, 0.5f), 0.1f);

    const Scan withoutHoles = scan([&](State& state) {
        super8(state);
        state.overscan.perforation_mode = 2;
    });
    EXPECT_THAT(withoutHoles.mask, testing::Each(testing::FloatNear(1, 0.001f)));

    const Scan exposed = scan([&](State& state) {
        super8(state);
        state.overscan.exposure = 1;
    });
    EXPECT_GT(exposed.luma(0.97f, 0.5f), usual.luma(0.97f, 0.5f) * 1.5f);
}

TEST(Overscan, MovesThePictureBehindTheGate) {
    const auto edge = [](const std::function<void(states::Overscan&)>& edit) {
        const Scan result = scan([&](State& state) { edit(state.overscan); });
        // The search starts at column 120, inside the white half and away from the gate's dark
        // left border. It stops at the first value not above 0.75, the middle between 1 and 0.5,
        // so a softened edge counts at its centre.
        std::size_t x = width * 2 / 5;
        while (x < width && result.picture[height / 2 * width + x][1] > 0.75f)
            ++x;
        return int(x);
    };
    EXPECT_EQ(edge([](auto&) {}), 150);
    // An offset of 20 moves the edge by 30 pixels, a tenth of the width.
    EXPECT_EQ(edge([](auto& overscan) { overscan.offset_x.value = 20; }), 180);
    // At half the size only the middle of the window has a picture.
    EXPECT_EQ(edge([](auto& overscan) {
                  overscan.offset_x.value = 20;
                  overscan.lens_zoom.value = 0;
              }),
              180);
}

TEST(Overscan, TurnsTheFilm) {
    const Scan result = scan([](State& state) { state.overscan.film_orientation = 1; });
    // The picture itself isn't turned: its white half is still on the left.
    EXPECT_FLOAT_EQ(result.luma(0.45f, 0.5f), 1);
    EXPECT_FLOAT_EQ(result.luma(0.55f, 0.5f), 0.5f);
    // The darkest value along a row shows whether it crosses a hole, without knowing where. Holes
    // now turn up near the top and bottom, and none at mid-height.
    const auto row = [&](float y) {
        float darkest = 1;
        for (float x = 0; x < 1; x += 0.01f)
            darkest = std::min(darkest, result.maskAt(x, y));
        return darkest;
    };
    EXPECT_LT(row(0.1f), 0.1f);
    EXPECT_LT(row(0.9f), 0.1f);
    EXPECT_NEAR(row(0.5f), 1, 0.001f);
}

TEST(Overscan, LeavesThePictureWithoutAGate) {
    for (const auto& edit : std::initializer_list<std::function<void(states::Overscan&)>>{
             [](auto& overscan) { overscan.id = "none"; },
             [](auto& overscan) { overscan.gate_shape_id = "none"; }}) {
        // Either setting alone must switch the gate off: the picture reaches both sides with its
        // exact values, and the head is spared nowhere.
        const Scan result = scan([&](State& state) { edit(state.overscan); });
        EXPECT_EQ(result.luma(0.01f, 0.5f), 1);
        EXPECT_EQ(result.luma(0.99f, 0.5f), 0.5f);
        EXPECT_THAT(result.mask, testing::Each(testing::FloatNear(1, 0.001f)));
    }
}

TEST(Overscan, TakesPicturesOfAnySizeAndEditsOfAnyValue) {
    // Equal limits leave a range of zero, which must not spoil the picture through a division by
    // it.
    const Scan withoutRange = scan([](State& state) { state.overscan.scale.max = state.overscan.scale.min; });
    EXPECT_FLOAT_EQ(withoutRange.luma(0.45f, 0.5f), 1);

    State state;
    state.overscan.scale.value = state.overscan.gate_defocus.value = 100;
    for (const auto& [w, h] : {std::pair{1, 1}, {1, 50}, {50, 1}}) {
        const auto picture = makeTexture(w, h, [](float, float) { return Pixel{1, 1, 1, 1}; });
        OverscanKernel(testQueue(), state).process(picture, picture);
        // A NaN would fail these comparisons too, so they also prove that the values are real
        // numbers.
        EXPECT_THAT(readChannel(picture), testing::Each(testing::AllOf(testing::Ge(0), testing::Le(1))));
    }
    state.overscan.scale.value = state.overscan.lens_zoom.value = 1e30f;
    // The first round uses huge values for scale and zoom, the second NaN for scale and defocus
    // while the zoom stays huge. Only alpha is checked, as the picture itself has no meaningful
    // value here.
    for (int i = 0; i < 2; ++i) {
        const auto picture = makeTexture(20, 20, [](float, float) { return Pixel{1, 1, 1, 1}; });
        OverscanKernel(testQueue(), state).process(picture, picture);
        EXPECT_EQ(readPixels(picture)[0][3], 1);
        state.overscan.scale.value = state.overscan.gate_defocus.value =
            std::numeric_limits<float>::quiet_NaN();
    }
}

TEST(Overscan, KeepsAStaticGateWhileOthersAreShown) {
    // Each call builds a new kernel, so what stays the same between calls can't come from one that
    // was kept.
    const auto frame = [](const char* gate, bool isStatic) {
        return scan([&](State& state) {
                   state.overscan.id = gate;
                   state.overscan.static_gate = isStatic;
               })
            .picture;
    };
    const auto first = frame("film_gates_super_16mm_166", true);
    bool varies = false;
    for (int i = 0; i < 6; ++i) {
        frame("film_gates_super_8mm_133", true);
        // One differing frame in six rounds is enough, so a moving gate may happen to match the
        // static one now and then.
        varies |= frame("film_gates_super_16mm_166", false) != first;
        // The comparison is exact, although another gate and a moving one were rendered in
        // between.
        EXPECT_EQ(frame("film_gates_super_16mm_166", true), first);
    }
    EXPECT_TRUE(varies);
}
