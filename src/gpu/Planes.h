#pragma once

#include "gpu/PictureBuffer.h"

#include <span>

namespace orvitone {

/// Planes of floats of one size, for effects that look at the surroundings of a pixel: without textures
/// between their steps, these take a fraction of the time on CPU devices. Kernels take the buffer and its
/// size, and find a pixel by shared/planes.h.
class Planes {
public:
    Planes(CommandQueue queue, std::size_t width, std::size_t height, int count,
           bool wait_until_completed = false);
    /// Of the size of a picture.
    Planes(CommandQueue queue, const PictureBuffer& picture, int count, bool wait_until_completed = false)
        : Planes(queue, static_cast<std::size_t>(picture.size[0]), static_cast<std::size_t>(picture.size[1]),
                 count, wait_until_completed) {}
    void addTo(CommandEncoder& encoder) const;

    /// A launch with one item for each pixel.
    CommandEncoder::Size items() const { return m_items; }
    /// Room for a picture of the same size.
    PictureBuffer make_picture() const { return PictureBuffer::make(m_queue, m_items.width, m_items.height); }

    // These change the planes from `first` on.

    /// Gives each pixel the weighted sum of those around it, of which an odd number counts along either axis.
    void convolve(int first, int count, const std::vector<float>& weights);
    /// Blurs each one by a Gaussian of its own deviation.
    void blur(int first, std::span<const float> deviations);
    /// Gives each pixel the largest value in the square around it.
    void grow(int first, int count, int reach);
    /// Writes three planes that show the edges in the plane `luma`, of which it compares pixels up to `reach`
    /// to both sides: edges across rows, those along them, and where both meet.
    void find_edges(int first, int luma, int reach, float strength);

private:
    template <class... Arguments>
    void run(const char* kernel, std::size_t planes, const Arguments&... arguments) const {
        WideFunction(m_queue, kernel, m_wait).run({m_items.width, m_items.height, planes}, arguments...);
    }
    /// What lies between a pass along the rows and one along the columns.
    MemoryPointer make_rows() const;
    void blur(int first, std::span<const float> deviations, int step);
    /// The weights of all planes, one after the other.
    void convolve(int first, int count, std::span<const float> weights, int step);

    CommandQueue m_queue;
    CommandEncoder::Size m_items;
    std::array<int, 2> m_size;
    MemoryPointer m_planes;
    bool m_wait;
};

} // namespace orvitone
