#include "processor/ReducedCopy.h"

#include <algorithm>

namespace orvitone {

ReducedCopy::ReducedCopy(CommandQueue queue, Kind kind, std::array<int, 2> picture, float scale)
    : m_kind(kind)
    , m_original(picture) {
    const auto reduce = [scale](int size) {
        return static_cast<std::size_t>(scale < 1 ? std::max(static_cast<float>(size) * scale, 1.0f)
                                                  : static_cast<float>(size));
    };
    m_picture = PictureBuffer::make(queue, reduce(picture[0]), reduce(picture[1]));
}

int ReducedCopy::margin() const {
    const auto& [width, height] = m_picture.size;
    return m_kind == Sampled ? 1 : std::max(m_original[0] / width, m_original[1] / height);
}

std::size_t ReducedCopy::memory(int planes) const {
    // Planes come in pairs. The result takes as much as the copy, which is let go then.
    return m_picture.memory->get_length() / 4 * static_cast<std::size_t>(2 * planes + 4);
}

void ReducedCopy::add(const TexturePointer& strip, const StripPlace& place, const cv::Rect& part) const {
    // A few more than those that begin in these rows: the kernel knows exactly.
    const auto& [width, height] = m_picture.size;
    const auto toCopy = [&](int row) { return static_cast<int>(std::int64_t{row} * height / m_original[1]); };
    const int start = std::max(toCopy(part.y) - 1, 0);
    const int end = std::min(toCopy(part.y + part.height) + 2, height);
    Function(strip->get_command_queue(), m_kind == Sampled ? "kernel_sample_part" : "kernel_average_part")
        .run({static_cast<std::size_t>(width), static_cast<std::size_t>(end - start)}, strip, place, part,
             m_picture, start);
}

} // namespace orvitone
