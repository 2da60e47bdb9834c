#include "processor/Grain.h"

#include "gpu/FastBlur.h"
#include "processor/Random.h"

#include <cmath>

namespace orvitone {
namespace {

/// How strongly grain shows in shadows, midtones and highlights.
math::float4 strengths(const states::Grain& grain, float amount) {
    return {grain_response(grain.shadows) * amount * 2, grain_response(grain.midtones) * amount,
            grain_response(grain.highlights) * amount * 2};
}

/// The distance of two destination pixels in texels, if the first and the last lie on those of `texels`.
float stepOver(int texels, std::size_t pixels, float scale) {
    return pixels > 1 ? static_cast<float>(texels) / scale / static_cast<float>(pixels - 1) : 0;
}

} // namespace

float GrainKernel::canvasScale(math::float2 part) const {
    const states::Grain::Size& canvas = state().grain_options.canvas_size;
    return std::max(part.x * canvas.width / static_cast<float>(get_destination()->get_width()),
                    part.y * canvas.height / static_cast<float>(get_destination()->get_height()));
}

Planes GrainKernel::softened(float canvasScale, float factor) {
    const states::Grain& grain = state().grain_options;
    const float wanted =
        normalised_plus_min(grain.scale) * grain.resolution_factor.mapped() / canvasScale * factor;
    const float radius = std::fmin(std::fmax(wanted, 0.0f), 256.0f); // whatever a file stored
    TexturePointer picture = get_source();
    if (radius > 0 && grain.resolution_type != 0) {
        picture = get_destination();
        FastBlur(get_command_queue(), radius, LineBlur::Gaussian, get_wait_completed())
            .process(get_source(), picture);
    }

    const CommandEncoder::Size size(get_destination());
    Planes planes(get_command_queue(), size.width, size.height, 4, get_wait_completed());
    WideFunction(get_command_queue(), "kernel_texture_to_planes", get_wait_completed())
        .run(size, picture, planes);
    if (radius > 0 && grain.resolution_type == 0) {
        std::vector<float> weights;
        make_deresolution_weights(weights, radius);
        trim_weights(weights);
        planes.convolve(0, 3, weights);
    }
    return planes;
}

float GrainKernel::colorfulness() const {
    const states::Grain& grain = state().grain_options;
    return grain.is_colored ? normalised_plus_min(grain.color) : 1;
}

void FilmGrainKernel::process() {
    const states::Grain& grain = state().grain_options;
    const TexturePointer& picture = get_destination();
    const CommandEncoder::Size size(picture);
    const float perPixel = canvasScale(get_viewport() ? get_viewport()->size : math::float2{1, 1});
    const float amount = normalised_plus_min(grain.amount);
    const Planes planes = softened(perPixel, (grain.resolution_type == 1 ? 1.2f : 1.6f) *
                                                 (0.3f * amount * amount + 0.7f * amount + 0.05f));

    const CommandEncoder::Size limit = get_max_texture_size(TextureDesc::Texture2D);
    const auto texels = [&](std::size_t pixels, std::size_t most) {
        return static_cast<int>(
            std::fmin(std::fmax(static_cast<float>(pixels) * perPixel, 1.0f), static_cast<float>(most)));
    };
    const std::array frame = {texels(size.width, limit.width), texels(size.height, limit.height)};
    const float scale = grain.scale.mapped();
    const math::float2 step = {stepOver(frame[0], size.width, scale), stepOver(frame[1], size.height, scale)};

    // Each pixel takes the mean of a texel and its neighbours. For a small picture that is a part of them.
    const std::array needed = {static_cast<int>(size.width) * 3, static_cast<int>(size.height) * 3};
    const bool sparse = std::int64_t{needed[0]} * needed[1] < std::int64_t{frame[0]} * frame[1];
    const std::array places = sparse ? needed : frame;
    const int stride = (places[0] + 15) / 16 * 16;
    const MemoryPointer noise = MemoryHolder::Make(
        get_command_queue(), nullptr, sizeof(int) * static_cast<std::size_t>(stride) * places[1], DeviceOnly);
    m_generator.run(CommandEncoder::Size(places[0], places[1]), noise, stride, places, frame,
                    sparse ? step : math::float2{}, std::clamp(grain.scale.value, 0.5f, 1.4f),
                    grain.cluster_size, grain.rotation, randomFloat(0, 1));
    m_grain.run(size, planes, picture, get_overscan_mask(), noise, stride, places,
                sparse ? math::float2{3, 3} : step, sparse ? 1 : 0, colorfulness(),
                strengths(grain, grain_response(grain.amount)));
}

void ScanGrainKernel::process() {
    const states::Grain& grain = state().grain_options;
    const TexturePointer& picture = get_destination();
    const Planes planes = softened(canvasScale({1, 1}), 1.87f * grain_response(grain.amount));

    const CommandEncoder::Size size(picture);
    const float scale =
        std::max(static_cast<float>(size.width) / 1920, static_cast<float>(size.height) / 1080) *
        normalised_plus_min(grain.scale) * 2.4f;
    m_grain.run(size, planes, picture, scale, colorfulness(), randomFloat(0, 1),
                strengths(grain, grain_response(grain.amount) * 0.5f));
}

} // namespace orvitone
