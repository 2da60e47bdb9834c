/*
 * Tests both grain kernels by statistics, because each render draws new random grain and single
 * texels cannot be predicted. A flat grey picture goes through a kernel in place, and whatever
 * varies afterwards is grain. Further tests compare the two generators with each other and try the
 * gate, tiny pictures and unusable sizes.
 */
#include "processor/Grain.h"

#include "support/Gates.h"

using namespace orvitone;

namespace {
constexpr float tone = 0.25f;

template <class Stage>
std::vector<Pixel> grained(const State& state = {}) {
    // 600 by 358 gives 214800 samples, enough for means and deviations to settle within the
    // tolerances below.
    const auto picture = makeTexture(600, 358, [](float, float) { return Pixel{tone, tone, tone, 1}; });
    Stage(testQueue(), state).process(picture, picture);
    return readPixels(picture);
}

/// Means, deviations, and the correlations of red with green, red with blue, and green with blue.
struct Statistics {
    // The order matters: the covariance needs the means, and the correlations need the deviations.
    // A picture without any variation would divide zero by zero.
    explicit Statistics(const std::vector<Pixel>& pixels) {
        const auto average = [&](auto value) {
            double sum = 0;
            for (const Pixel& pixel : pixels)
                sum += value(pixel);
            return sum / static_cast<double>(pixels.size());
        };
        for (size_t i = 0; i < 3; ++i)
            mean[i] = average([&](const Pixel& p) { return p[i]; });
        const auto covariance = [&](size_t i, size_t j) {
            return average([&](const Pixel& p) { return (p[i] - mean[i]) * (p[j] - mean[j]); });
        };
        for (size_t i = 0; i < 3; ++i)
            deviation[i] = std::sqrt(covariance(i, i));
        correlation = {covariance(0, 1) / deviation[0] / deviation[1],
                       covariance(0, 2) / deviation[0] / deviation[2],
                       covariance(1, 2) / deviation[1] / deviation[2]};
    }
    std::array<double, 3> mean, deviation, correlation;
};
} // namespace

TEST(Grain, HasTheStrengthAndColoursOfItsKind) {
    const auto film = grained<FilmGrainKernel>();
    const Statistics grain(film), noise(grained<ScanGrainKernel>());
    const auto areAbout = [](std::array<double, 3> values, double tolerance) {
        return testing::Pointwise(testing::DoubleNear(tolerance), values);
    };
    // The grain raises the tone of 0.25 a little, and equally in the three channels.
    EXPECT_THAT(grain.mean, areAbout({0.2575, 0.2575, 0.2575}, 0.001));
    EXPECT_THAT(grain.deviation, areAbout({0.0172, 0.0141, 0.0143}, 0.0015));
    // Red goes with green and blue more closely than these two go with each other.
    EXPECT_THAT(grain.correlation, areAbout({0.65, 0.65, 0.45}, 0.08));
    EXPECT_THAT(noise.mean, areAbout({0.257, 0.257, 0.257}, 0.002));
    EXPECT_THAT(noise.deviation, areAbout({0.024, 0.02, 0.02}, 0.003));
    EXPECT_NE(film, grained<FilmGrainKernel>()) << "each render has its own grain";

    State state;
    // Without colour the three channels carry the same grain, so they correlate fully.
    state.grain_options.color.value = 0;
    EXPECT_THAT(Statistics(grained<FilmGrainKernel>(state)).correlation, areAbout({1, 1, 1}, 0.0001));
}

TEST(Grain, IsTheSameForOneTexelAndForSixteen) {
    constexpr int width = 640, height = 20;
    // Runs a generator with the given number of work items in a row. The 16-texel kernel needs 640
    // / 16 = 40 of them to fill the same width.
    const auto generate = [&](const char* kernel, std::size_t items) {
        const auto noise = MemoryHolder::Make(testQueue(), nullptr, width * height * 4);
        Function(testQueue(), kernel)
            .run({items, height}, noise, width, std::array{width, height}, std::array{width, height},
                 math::float2{}, 1.0f, 1.6f, 1.0f, 0.3f);
        std::vector<std::uint8_t> values;
        EXPECT_FALSE(noise->get_contents(values));
        return values;
    };
    const auto one = generate("kernel_film_grain_generator", width);
    const auto sixteen = generate("kernel_film_grain_generator16", width / 16);
    // Guards against two blank buffers, which would agree perfectly.
    EXPECT_GT(*std::ranges::max_element(one), 180);
    std::size_t different = 0;
    // Steps of 1 count as rounding. Larger differences are allowed in fewer than one value in
    // fifty.
    for (std::size_t i = 0; i < one.size(); ++i)
        different += std::abs(one[i] - sixteen[i]) > 1;
    EXPECT_LT(different, one.size() / 50);
}

TEST(Grain, StaysOffTheGate) {
    const auto picture = makeTexture(40, 40, [](float, float) { return Pixel{0.9f, 0.9f, 0.9f, 1}; });
    FilmGrainKernel grain(testQueue(), {});
    grain.set_gate(makeGate(40, [](int x) { return x >= 20; }));
    grain.process(picture, picture);
    const auto pixels = readPixels(picture);
    // Index 1035 is row 25, column 35. Both texels lie on the gate, from column 20 on, so they
    // must match.
    EXPECT_THAT(pixels[25], isNear(pixels[1035], 1e-4f));
    // Columns 5 and 15 lie in the frame, where grain makes two texels differ.
    EXPECT_NE(pixels[5], pixels[1015]);
}

TEST(Grain, LeavesAPictureOfOnePixelAPicture) {
    for (const std::int32_t resolution : {0, 1}) {
        State state;
        state.grain_options.resolution_type = resolution;
        const auto picture = makeTexture(1, 1, [](float, float) { return Pixel{0.5f, 0.5f, 0.5f, 1}; });
        FilmGrainKernel(testQueue(), state).process(picture, picture);
        ScanGrainKernel(testQueue(), state).process(picture, picture);
        // The tolerance is wide because the grain is random; only a result that is no longer near
        // the grey fails.
        EXPECT_THAT(readPixels(picture)[0], isNear({0.5f, 0.5f, 0.5f, 1}, 0.3f));
    }
}

TEST(Grain, CopesWithStoredNonsense) {
    // Zero, a negative size, NaN and a size far beyond any integer each break a different
    // calculation.
    for (const float size : {0.0f, -5200.0f, std::nanf(""), 1e30f}) {
        State state;
        state.grain_options.canvas_size = {size, size};
        const auto picture = makeTexture(20, 20, [](float, float) { return Pixel{0.5f, 0.5f, 0.5f, 1}; });
        FilmGrainKernel(testQueue(), state).process(picture, picture);
        // Index 210 is row 10, column 10, in the middle of the picture.
        EXPECT_THAT(readPixels(picture)[210], isNear({0.5f, 0.5f, 0.5f, 1}, 0.3f)) << size;
    }
}
