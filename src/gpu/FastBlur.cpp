/*
 * Blurs a picture along its rows and then along its columns, with weights that LineBlur prepares
 * on the host. A wide radius is halved until it is small enough and the picture is worked on at a
 * size reduced to match, which bounds the reads per pixel. The picture goes through two buffers
 * and, if it was reduced, a small texture that is then enlarged into the destination.
 */
#include "gpu/FastBlur.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace orvitone {

static std::vector<float> lineWeights(float x, LineBlur::Kind kind) {
    std::vector<float> weights;
    // One less than a multiple of 4, so that the middle and one side make whole pairs: of 11
    // weights, 5 to 10 are used, three pairs. A radius of 0 would give -1, so process handles it
    // before.
    const int count = 4 * static_cast<int>(std::ceil(x)) - 1;
    if (kind == LineBlur::Gaussian)
        make_gaussian_weights(weights, count, 2 * x / 3);
    else if (count > 8)
        make_deresolution_weights(weights, static_cast<float>(count));
    else
        make_gaussian_weights(weights, 4 * static_cast<int>(std::ceil(3 * x)) - 1, 2 * x);
    return weights;
}

LineBlur::LineBlur(float radius, Kind kind) {
    float x = radius / std::numbers::sqrt2_v<float>;
    // A radius of 50 gives 35.4, then 17.7, then 8.8 with scale 4; up to about 24 the scale stays
    // 1.
    for (; x > 17; x /= 2)
        scale *= 2;
    std::vector<float> weights = lineWeights(x, kind);
    // Both sides count the middle one.
    const std::size_t middle = weights.size() / 2;
    weights[middle] /= 2;
    for (std::size_t i = middle; i + 1 < weights.size(); i += 2) {
        // Two neighbours become one read between them: weights 0.3 and 0.1 at 2 and 3 pixels give
        // 0.4 at 2.25, which linear interpolation splits 3 to 1 again.
        const float weight = weights[i] + weights[i + 1];
        taps.push_back({weight, static_cast<float>(i - middle) + weights[i + 1] / weight});
    }
}

FastBlur::FastBlur(CommandQueue queue, float radius, LineBlur::Kind kind, bool wait_until_completed,
                   const std::string& library_path)
    : PassKernel(queue, {}, {}, wait_until_completed, library_path)
    , m_radius(limited_reach(radius))
    , m_kind(kind)
    , m_load(queue, "kernel_image_to_blur", wait_until_completed, library_path)
    , m_blurLines(queue, "kernel_convolve2_line", wait_until_completed, library_path)
    , m_store(queue, "kernel_blur_to_image", wait_until_completed, library_path) {}

void FastBlur::process() {
    if (m_radius == 0)
        return PassKernel::process();
    const CommandQueue queue = get_command_queue();
    const TexturePointer destination = get_destination();
    const LineBlur blur(m_radius, m_kind);
    TextureDesc desc = destination->get_desc();
    // The destination, not the source, sets the working size. At least 1, since 3 pixels at scale
    // 4 would leave none.
    desc.width = std::max<std::size_t>(desc.width / blur.scale, 1);
    desc.height = std::max<std::size_t>(desc.height / blur.scale, 1);

    const CommandEncoder::Size items(desc.width, desc.height);
    const std::array size = {static_cast<int>(desc.width), static_cast<int>(desc.height)};
    const std::size_t length = desc.width * desc.height * sizeof(math::float4);
    const auto picture = MemoryHolder::Make(queue, nullptr, length, DeviceOnly);
    const auto rows = MemoryHolder::Make(queue, nullptr, length, DeviceOnly);
    const auto taps = MemoryHolder::Make(queue, blur.taps.data(), blur.taps.size() * sizeof(LineBlur::Tap));
    const int samples = static_cast<int>(blur.taps.size());

    m_load.run(items, get_source(), picture, size);
    m_blurLines.run(items, picture, rows, size, taps, samples, std::array{1, 0});
    m_blurLines.run(items, rows, picture, size, taps, samples, std::array{0, 1});
    if (blur.scale == 1) {
        m_store.run(items, destination, picture);
        return;
    }
    desc.pixel_format = TextureDesc::HalfFloat;
    const TexturePointer reduced = TextureHolder::Make(queue, desc);
    m_store.run(items, reduced, picture);
    PassKernel(queue, reduced, destination, get_wait_completed(), get_library_path()).process();
}

} // namespace orvitone
