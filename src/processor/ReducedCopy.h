#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// A smaller copy of a picture for effects that reach far, made of one strip after the other.
class ReducedCopy {
public:
    enum Kind { Sampled, Averaged };

    ReducedCopy(CommandQueue queue, Kind kind, std::array<int, 2> picture, float scale);

    /// How many rows it reads below those that it is given.
    int margin() const {
        return m_kind == Sampled ? 1 : m_picture[1] / static_cast<int>(m_texture->get_height());
    }
    /// Adds the rows from `rows[0]` to `rows[1]`, which the strip holds.
    void add(const TexturePointer& strip, const StripPlace& place, std::array<int, 2> rows) const;
    const TexturePointer& texture() const { return m_texture; }

private:
    Kind m_kind;
    std::array<int, 2> m_picture;
    TexturePointer m_texture;
};

} // namespace orvitone
