#pragma once

#include "processor/FilmGate.h"
#include "support/Gpu.h"

/// A gate of nothing but perforations where `isHole(x)` says so, for a picture of this width.
template <class IsHole>
orvitone::FilmGate makeGate(int width, IsHole isHole) {
    std::vector<std::uint16_t> pixels(static_cast<std::size_t>(width) * 5);
    for (int x = 0; x < width; ++x)
        pixels[static_cast<std::size_t>(4 * width + x)] = isHole(x) ? 0xFFFF : 0;
    return {orvitone::MemoryHolder::Make(testQueue(), pixels.data(), pixels.size() * sizeof pixels[0]),
            {width, 1, width, 1, false}};
}
