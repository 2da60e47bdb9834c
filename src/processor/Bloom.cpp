#include "processor/Bloom.h"

#include "gpu/EdgesDetector.h"
#include "gpu/FastBlur.h"
#include "gpu/Resample.h"

namespace orvitone {

void FilmBloomKernel::process() {
    m_glow = make_glow();
    FilmKernel::process();
    m_glow.reset();
}

void FilmBloomKernel::setup(CommandEncoder& encoder) {
    const states::Bloom& bloom = state().bloom_options;
    encoder.add(m_glow, bloom.mask_view.mode, bloom.lights_mask_level.mapped(), bloom.impact.mapped(),
                bloom.saturation.mapped());
}

TextureDesc FilmBloomKernel::working_size() const {
    float scale = state().bloom_options.basic_size / static_cast<float>(get_source()->get_height());
    if (const auto& viewport = get_viewport())
        scale *= viewport->along_short_side(viewport->imageSize) /
                 viewport->along_short_side(viewport->textureSize) *
                 viewport->along_short_side(viewport->size);
    return reduced_source(scale);
}

TexturePointer FilmBloomKernel::make_glow() const {
    const states::Bloom& options = state().bloom_options;
    const states::Bloom::EdgesMask& edgesMask = options.edges_mask;
    const states::Bloom::Thresholds& thresholds = options.bloom.thresholds;
    const float upper =
        mirrored_half_range(states::BoundedValue{thresholds.upper_value, thresholds.min, thresholds.max});
    const float diffusion = options.bloom.diffusion_amount.mapped();
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();

    TextureDesc desc = working_size();
    const CommandEncoder::Size size(desc.width, desc.height);
    const TexturePointer glow = TextureHolder::Make(queue, desc);
    desc.pixel_format = TextureDesc::HalfFloat;
    const TexturePointer edges = TextureHolder::Make(queue, desc);
    const TexturePointer surroundings = TextureHolder::Make(queue, desc);

    ResampleKernel(queue, get_source(), glow, ORVT_BoxAverage, wait).process();
    EdgesDetector(queue,
                  {edgesMask.details_radius.mapped(), edgesMask.edge_radius, edgesMask.edge_width,
                   edgesMask.edge_strength},
                  wait)
        .process(glow, edges);
    Function(queue, "kernel_glowUpperThreshold", wait).run(size, glow, glow, upper, options.falloff.mapped());

    FastBlur blur(queue, 12 * diffusion * options.bloom.inverse_mask.edge_radius, LineBlur::Gaussian, wait);
    blur.process(glow, surroundings);
    blur.set_radius(12 * diffusion);
    blur.process(glow, glow);
    Function(queue, "kernel_glowEmitters", wait)
        .run(size, glow, glow, surroundings, edges, 2.5f * options.bloom.brightness_amplify.mapped());
    blur.set_radius(36 * diffusion);
    blur.process(glow, glow);
    return glow;
}

} // namespace orvitone
