/*
 * Checks that the blend runs from the source, given to the constructor, to the film picture, given
 * to process, as opacity goes from 0 to 100.
 */
#include "processor/OutputBlend.h"
#include "support/Gpu.h"

using namespace orvitone;

TEST(OutputBlend, FadesFromTheSourceToTheFilmLook) {
    const auto source = makeTexture(3, 2, [](float, float) { return Pixel{0.2f, 0.4f, 1.5f, 0.5f}; });
    // At 50 red is (0.2 + 0.8) / 2 = 0.5 and blue (1.5 + 0) / 2 = 0.75. Alpha stays the source's
    // 0.5 even at full opacity.
    const struct {
        float opacity;
        Pixel result;
    } cases[] = {
        {0, {0.2f, 0.4f, 1.5f, 0.5f}}, {50, {0.5f, 0.4f, 0.75f, 0.5f}}, {100, {0.8f, 0.4f, 0, 0.5f}}};
    for (const auto& [opacity, result] : cases) {
        const auto picture = makeTexture(3, 2, [](float, float) { return Pixel{0.8f, 0.4f, 0, 1}; });
        State state;
        state.output.opacity.value = opacity;
        OutputBlendKernel(testQueue(), state, source).process(picture, picture);
        EXPECT_THAT(readPixels(picture).back(), isNear(result)) << opacity;
    }
}
