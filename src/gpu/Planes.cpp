/*
 * Runs filters over several planes that share one buffer. Each filter that looks along both axes
 * goes from the planes into a temporary buffer along x, and back along y, so results replace their
 * input. Wide blurs are split into a dense pass and a sparse one, and all blurs end in the same
 * convolution with one set of weights for each plane.
 */
#include "gpu/Planes.h"

#include <algorithm>
#include <cmath>

namespace orvitone {

Planes::Planes(CommandQueue queue, std::size_t width, std::size_t height, int count,
               bool wait_until_completed)
    : m_queue(queue)
    , m_items(width, height)
    , m_size{static_cast<int>(width), static_cast<int>(height)}
    , m_wait(wait_until_completed) {
    // Rows hold whole groups of sixteen pixels.
    const std::size_t length =
        (width + 15) / 16 * 16 * height * static_cast<std::size_t>(count) * sizeof(float);
    // A width of 20 is rounded up to 32 floats for each row, so the buffer is larger than width *
    // height * count suggests.
    m_planes = MemoryHolder::Make(queue, nullptr, length, DeviceOnly);
}

void Planes::addTo(CommandEncoder& encoder) const {
    encoder.add(m_planes, m_size);
}

MemoryPointer Planes::make_rows() const {
    // It is as long as all planes together, even for a pass over a few, because kernels use the
    // same plane numbers in both buffers.
    return MemoryHolder::Make(m_queue, nullptr, m_planes->get_length(), DeviceOnly);
}

void Planes::grow(int first, int count, int reach) {
    const auto planes = static_cast<std::size_t>(count);
    const MemoryPointer rows = make_rows();
    reach = limited_reach(reach);
    // The largest value of a square is the largest among its rows' largest values, so two line
    // passes suffice.
    run("kernel_grow_planes", planes, m_planes, rows, m_size, first, reach, std::array{1, 0});
    run("kernel_grow_planes", planes, rows, m_planes, m_size, first, reach, std::array{0, 1});
}

void Planes::find_edges(int first, int luma, int reach, float strength) {
    // This is a single launch, not one for each plane, and the reach is at least 1 so that there
    // are neighbours to compare.
    run("kernel_plane_edges", 1, m_planes, m_size, first, luma, std::max(reach, 1), strength);
}

void Planes::blur(int first, std::span<const float> deviations) {
    std::vector<float> fine, coarse(deviations.size());
    std::ranges::transform(deviations, std::back_inserter(fine), limited_reach<float>);
    // A wide blur is a narrow one, and then one that looks at every step-th pixel only: those hold already
    // what lies between them.
    const float widest = std::ranges::max(fine);
    // For a widest deviation of 25 the step is int(1.3 * 5) = 6 and narrow is 3.6. All planes
    // share the step, as they are convolved together. There must be at least one deviation.
    const int step = widest > 6 ? static_cast<int>(1.3f * std::sqrt(widest)) : 1;
    const float narrow = 0.6f * static_cast<float>(step);
    for (std::size_t i = 0; i < fine.size(); ++i)
        if (step > 1 && fine[i] > 0.8f * static_cast<float>(step)) {
            // Variances of successive blurs add up, so this leaves what the narrow blur doesn't
            // cover: for 25 and step 6, sqrt(625 - 12.96) / 6 is about 4.12, counted in steps. The
            // threshold of 0.8 steps lies above narrow's 0.6, which keeps the root real. Planes
            // below it do all their blurring in the first pass.
            coarse[i] = std::sqrt(fine[i] * fine[i] - narrow * narrow) / static_cast<float>(step);
            fine[i] = narrow;
        }
    // The dense pass has to come first, since the sparse one skips pixels and relies on their
    // values having been spread to those it reads.
    blur(first, fine, 1);
    if (step > 1)
        blur(first, coarse, step);
}

void Planes::blur(int first, std::span<const float> deviations, int step) {
    const auto reachOf = [](float deviation) { return static_cast<int>(std::ceil(3 * deviation)); };
    const int reach = reachOf(std::ranges::max(deviations));
    std::vector<float> all, weights;
    for (const float deviation : deviations) {
        // The kernel leaves out the zeros around a narrower blur.
        make_gaussian_weights(weights, 2 * reachOf(deviation) + 1, std::max(deviation, 0.01f));
        // All planes need equally many weights. With deviations 1 and 2 the reaches are 3 and 6,
        // so the first plane's 7 weights get three zeros on each side to make 13. A deviation of 0
        // gives the single weight 1, which leaves its plane unchanged; the floor of 0.01 avoids
        // dividing zero by zero there.
        const std::vector<float> around(reach - reachOf(deviation));
        for (const auto& part : {around, weights, around})
            all.insert(all.end(), part.begin(), part.end());
    }
    convolve(first, static_cast<int>(deviations.size()), all, step);
}

void Planes::convolve(int first, int count, const std::vector<float>& weights) {
    std::vector<float> all;
    for (int i = 0; i < count; ++i)
        all.insert(all.end(), weights.begin(), weights.end());
    convolve(first, count, all, 1);
}

void Planes::convolve(int first, int count, std::span<const float> weights, int step) {
    // Each plane's share of the weights is odd, so halving it drops the centre: 13 weights reach 6
    // to each side.
    const int reach = static_cast<int>(weights.size()) / count / 2;
    const auto memory = MemoryHolder::Make(m_queue, weights.data(), weights.size_bytes());
    const MemoryPointer rows = make_rows();
    const auto planes = static_cast<std::size_t>(count);
    run("kernel_convolve_planes", planes, m_planes, rows, m_size, first, reach, std::array{step, 0}, memory);
    run("kernel_convolve_planes", planes, rows, m_planes, m_size, first, reach, std::array{0, step}, memory);
}

} // namespace orvitone
