#pragma once

#include "gpu/Kernel.h"

namespace orvitone {

/// Rows of RGBA floats, which CPU devices interpolate much faster than a texture. Kernels take the buffer and
/// its size; without a picture null.
struct PictureBuffer {
    /// Room for a picture.
    static PictureBuffer make(CommandQueue queue, std::size_t width, std::size_t height);
    void addTo(CommandEncoder& encoder) const;

    MemoryPointer memory;
    std::array<int, 2> size{};
};

} // namespace orvitone
