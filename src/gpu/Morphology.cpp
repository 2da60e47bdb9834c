/*
 * Runs a neighbourhood operation as pairs of line passes, first along x and then along y, so that
 * the cost grows with the side of the square and not with its area. The source is loaded into a
 * float buffer, the passes alternate between two more buffers, and the result is stored in the
 * destination at the end.
 */
#include "gpu/Morphology.h"

#include <algorithm>

namespace orvitone {

MorphKernel::MorphKernel(CommandQueue queue, const Kernels& kernels, int size, int iterations,
                         bool wait_until_completed, const std::string& library_path)
    : Kernel(queue, kernels.line, {}, {}, wait_until_completed, library_path)
    , m_size(limited_reach(size))
    , m_iterations(iterations)
    , m_load(queue, kernels.load, wait_until_completed, library_path)
    , m_store(queue, kernels.store, wait_until_completed, library_path) {}

void MorphKernel::process() {
    // The destination is left untouched then; it does not receive a copy of the source.
    if (m_iterations <= 0)
        return;
    const CommandEncoder::Size sourceItems(get_source()), items(get_destination());
    const auto picture = [this](const CommandEncoder::Size& size) {
        return MemoryHolder::Make(get_command_queue(), nullptr,
                                  size.width * size.height * sizeof(math::float4), DeviceOnly);
    };
    const auto dimensions = [](const CommandEncoder::Size& size) {
        return std::array{static_cast<int>(size.width), static_cast<int>(size.height)};
    };

    MemoryPointer current = picture(sourceItems);
    auto currentSize = dimensions(sourceItems);
    const auto size = dimensions(items);
    const MemoryPointer rows = picture(items), columns = picture(items);
    m_load.run(sourceItems, get_source(), current);
    for (int i = 0; i < m_iterations; ++i) {
        // The first pass reads at the source's size and writes at the destination's. From the
        // second iteration on it reads columns and writes rows, so no pass writes the buffer it
        // reads and two buffers serve any number of iterations.
        run(items, current, currentSize, rows, size, m_size, std::array{1, 0});
        run(items, rows, size, columns, size, m_size, std::array{0, 1});
        current = columns;
        currentSize = size;
    }
    m_store.run(items, current, get_destination());
}

} // namespace orvitone
