#pragma once

#include "gpu/Kernel.h"

#include <opencv2/core/mat.hpp>

namespace orvitone {

/// A picture of which kernels get strips of rows, each in a texture of its own: another texture, or pixels of
/// the host.
class PictureRows {
public:
    PictureRows(TexturePointer texture = {});
    /// Float RGBA, or BGR of 8 or 16 bits; shares the pixels. They are the host's again when the queue has
    /// finished and `give_to_host` was called.
    PictureRows(CommandQueue queue, const cv::Mat& pixels);

    std::array<int, 2> size() const { return m_size; }
    /// Null for pixels of the host.
    const TexturePointer& texture() const { return m_texture; }
    bool isOpaque() const { return m_pixels.channels() == 3; }
    bool operator==(const PictureRows& other) const;

    /// So many rows as a texture that shares the picture's memory; null where the device can't.
    TexturePointer view(CommandQueue queue, int first, int count) const;
    /// The same to read only, if need be a copy.
    TexturePointer read(CommandQueue queue, int first, int count) const;
    /// Always a copy, which may change.
    TexturePointer copy(CommandQueue queue, int first, int count) const;
    /// Takes so many rows of the strip, from `from` on, as those from `first` on.
    void store(const TexturePointer& strip, int from, int first, int count) const;
    /// After the last store.
    Error give_to_host() const;

private:
    TexturePointer m_texture;
    cv::Mat m_pixels;
    MemoryPointer m_memory; ///< of the pixels
    std::array<int, 2> m_size{};
};

} // namespace orvitone
