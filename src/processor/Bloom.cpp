/*
 * Makes the glow of bright places from a reduced copy of the picture. make_copy() settles the size
 * of that copy, and make_light() works on planes of half its size: it extracts lights, blurs them,
 * finds edges, derives emitters, spreads those and returns the result as a picture. The kernels
 * share the planes and read what earlier steps left there, so their order matters.
 */
#include "processor/Bloom.h"

#include "gpu/Planes.h"
#include "gpu/kernels/glow.h"

#include <algorithm>

namespace orvitone {

ReducedCopy FilmBloomKernel::make_copy() const {
    const std::array<int, 2>& picture = place().picture;
    // Without a viewport the copy's height follows basic_size alone: 4000 rows and a basic_size of
    // 1000 give a scale of 0.25.
    float scale = state().bloom_options.basic_size / static_cast<float>(picture[1]);
    if (const auto& viewport = get_viewport())
        scale *= viewport->along_short_side(viewport->imageSize) /
                 viewport->along_short_side(viewport->textureSize) *
                 viewport->along_short_side(viewport->size);
    return {get_command_queue(), ReducedCopy::Averaged, picture, scale};
}

std::size_t FilmBloomKernel::memory(std::size_t) const {
    // A plane of half the width and height has a quarter of the pixels, hence the division by 4.
    return copy().memory(ORVT_BloomPlanes / 4); // which have half its width and height
}

PictureBuffer FilmBloomKernel::make_light(const PictureBuffer& copy) const {
    const states::Bloom& options = state().bloom_options;
    const states::Bloom::EdgesMask& edgesMask = options.edges_mask;
    const states::Bloom::Thresholds& thresholds = options.bloom.thresholds;
    const float upper =
        mirrored_half_range(states::BoundedValue{thresholds.upper_value, thresholds.min, thresholds.max});
    const float diffusion = options.bloom.diffusion_amount.mapped();
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();

    // The glow looks the same when it is made of half the picture. All lengths shrink with it.
    const auto half = [](int size) { return static_cast<std::size_t>(std::max(size / 2, 1)); };
    // Halved because the planes are: a limited reach of 12 gives 0.4714 * 12 / 2, about 2.83.
    const auto deviation = [](float radius) { return 0.4714f * limited_reach(radius) / 2; };
    Planes planes(queue, half(copy.size[0]), half(copy.size[1]), ORVT_BloomPlanes, wait);
    Function(queue, "kernel_bloom_lights", wait)
        .run(planes.items(), copy, planes, upper, options.falloff.mapped());

    const float emitter = deviation(12 * diffusion), spread = deviation(36 * diffusion);
    // A mapped value of 0 blurs with a radius of 16 and 1 with a radius of 1, so a higher setting
    // keeps finer details.
    const float details = deviation(16 - 15 * edgesMask.details_radius.mapped());
    const float surroundings = deviation(12 * diffusion * options.bloom.inverse_mask.edge_radius);
    planes.blur(ORVT_BloomLights, std::array{emitter, emitter, emitter, details});
    planes.blur(ORVT_BloomSurroundings, std::array{surroundings});
    planes.find_edges(ORVT_BloomEdges, ORVT_BloomLuma,
                      static_cast<int>(limited_reach(edgesMask.edge_width)) / 2, edgesMask.edge_strength);
    const float edge = deviation(edgesMask.edge_radius);
    planes.blur(ORVT_BloomEdges, std::array{edge, edge});
    Function(queue, "kernel_bloom_emitters", wait)
        .run(planes.items(), planes, 2.5f * options.bloom.brightness_amplify.mapped());
    planes.blur(ORVT_BloomLights, std::array{spread, spread, spread});

    const PictureBuffer light = planes.make_picture();
    Function(queue, "kernel_bloom_light", wait).run(planes.items(), planes, light);
    return light;
}

} // namespace orvitone
