#include "processor/ReducedCopy.h"

#include <algorithm>

namespace orvitone {

ReducedCopy::ReducedCopy(CommandQueue queue, Kind kind, std::array<int, 2> picture, float scale)
    : m_kind(kind)
    , m_picture(picture) {
    const auto reduce = [scale](int size) {
        return static_cast<int>(scale < 1 ? std::max(static_cast<float>(size) * scale, 1.0f)
                                          : static_cast<float>(size));
    };
    m_texture = TextureHolder::Make(queue, TextureDesc::scratch(reduce(picture[0]), reduce(picture[1])));
}

void ReducedCopy::add(const TexturePointer& strip, const StripPlace& place, std::array<int, 2> rows) const {
    // A few more than those that begin in these rows: the kernel knows exactly.
    const auto height = static_cast<std::int64_t>(m_texture->get_height());
    const std::int64_t start = std::max<std::int64_t>(rows[0] * height / m_picture[1] - 1, 0);
    const std::int64_t end = std::min(rows[1] * height / m_picture[1] + 2, height);
    Function(strip->get_command_queue(), m_kind == Sampled ? "kernel_sample_rows" : "kernel_average_rows")
        .run({m_texture->get_width(), static_cast<std::size_t>(end - start)}, strip, place, rows, m_texture,
             static_cast<int>(start));
}

} // namespace orvitone
