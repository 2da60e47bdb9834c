#pragma once

#include "gpu/PictureBuffer.h"
#include "processor/FilmKernel.h"

namespace orvitone {

/// A smaller copy of a picture for effects that reach far, made of one strip after the other; then what such
/// an effect makes of it.
class ReducedCopy {
public:
    enum Kind { Sampled, Averaged };

    ReducedCopy(CommandQueue queue, Kind kind, std::array<int, 2> picture, float scale);

    /// How many pixels it reads around those that it is given.
    int margin() const;
    /// How many bytes it takes to make the result in so many planes.
    std::size_t memory(int planes) const;
    /// Adds a part of the picture, which the strip holds.
    void add(const TexturePointer& strip, const StripPlace& place, const cv::Rect& part) const;

    /// Once the copy is complete. Made on the first call; the copy is let go then.
    template <class Make>
    const PictureBuffer& result(Make make) {
        if (!m_isResult)
            m_picture = make(m_picture);
        m_isResult = true;
        return m_picture;
    }

private:
    Kind m_kind;
    std::array<int, 2> m_original; ///< the size of the picture
    PictureBuffer m_picture;
    bool m_isResult = false;
};

} // namespace orvitone
