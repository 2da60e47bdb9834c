#pragma once

#include "gpu/Transfer.h"

namespace orvitone {

/// A colour look-up table in a texture.
class CLut {
public:
    /// How the table lies in the texture: as a curve for each colour; as a square of tiles, one for each
    /// level of blue; as a cube of red, green and blue; as the texels of the cube in the rows of a square.
    enum Type { lut_1d = 0, lut_2d = 1, lut_3d = 2, lut_hald = 3 };

    CLut(TexturePointer texture, std::size_t size, Type type)
        : m_texture(std::move(texture))
        , m_size(size)
        , m_type(type) {}

    const TexturePointer& get_texture() const { return m_texture; }
    std::size_t get_lut_size() const { return m_size; } ///< levels of each colour
    Type get_lut_type() const { return m_type; }

private:
    TexturePointer m_texture;
    std::size_t m_size;
    Type m_type;
};

// Tables that change nothing, for kernels to overwrite.
struct CLut1DIdentity : CLut {
    CLut1DIdentity(CommandQueue queue, std::size_t size, bool wait_until_completed = false,
                   const std::string& library_path = {});
};
struct CLut2DIdentity : CLut {
    CLut2DIdentity(CommandQueue queue, std::size_t size, bool wait_until_completed = false,
                   const std::string& library_path = {},
                   TextureDesc::PixelFormat format = TextureDesc::Float);
};
struct CLut3DIdentity : CLut {
    CLut3DIdentity(CommandQueue queue, std::size_t size, bool wait_until_completed = false,
                   const std::string& library_path = {},
                   TextureDesc::PixelFormat format = TextureDesc::Float);
};

/// A table of another kind and size, complete when constructed; size 0 keeps the size.
struct CLutTransform : CLut {
    CLutTransform(CommandQueue queue, const CLut& lut, Type to, std::size_t size = 0,
                  const std::string& library_path = {});
};

/// Loads a square of tiles, usually from an image file.
class CLutSquareInput : public TextureInput {
public:
    explicit CLutSquareInput(CommandQueue queue)
        : TextureInput(queue) {}
    operator CLut() const;
};

/// A cube as kernels read it: on a CPU device filtered image reads are slow, so a buffer holds the entries
/// too. Kernels take both, one after the other, for `read_lut3d`.
struct Lut3D {
    explicit Lut3D(TexturePointer cube);
    void addTo(CommandEncoder& encoder) const;

    TexturePointer texture;
    MemoryPointer entries; ///< null on other devices
};

} // namespace orvitone
