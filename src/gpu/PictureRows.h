#pragma once

#include "gpu/PictureBuffer.h"

#include <opencv2/core/mat.hpp>

namespace orvitone {

/// A picture of which kernels get strips, each in a texture of its own. It may be larger than any texture.
class PictureRows {
public:
    PictureRows() = default;
    PictureRows(TexturePointer texture);
    PictureRows(PictureBuffer buffer);
    /// Pixels of the host, which outlive all work on them: float RGBA, or BGR of 8 or 16 bits. They are the
    /// host's again when the queue has finished and `give_to_host` was called.
    PictureRows(CommandQueue queue, const cv::Mat& pixels);

    cv::Size size() const { return m_size; }
    /// How many bytes it takes, unless it is a texture.
    std::size_t length() const { return m_memory ? m_memory->get_length() : 0; }
    bool isOpaque() const { return m_valueBytes < sizeof(float); }
    bool operator==(const PictureRows& other) const {
        return m_texture == other.m_texture && m_memory == other.m_memory;
    }

    /// All of it, for kernels that read any pixel; empty unless it lies so in memory.
    PictureBuffer buffer() const;
    /// A part as a texture that shares the picture's memory; null where the device can't.
    TexturePointer view(CommandQueue queue, const cv::Rect& part) const;
    /// The same to read only, if need be a copy.
    TexturePointer read(CommandQueue queue, const cv::Rect& part) const;
    /// Takes a part from a strip that begins at `first`.
    void store(const TexturePointer& strip, cv::Point first, const cv::Rect& part) const;
    /// After the last store.
    Error give_to_host() const;

private:
    cv::Size m_size;
    TexturePointer m_texture;
    MemoryPointer m_memory; ///< if it is no texture
    unsigned m_pitch = 0;   ///< the length of a row in bytes
    unsigned m_valueBytes = sizeof(float);
};

} // namespace orvitone
