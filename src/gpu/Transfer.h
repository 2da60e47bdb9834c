#pragma once

#include "gpu/Kernel.h"

#include <expected>
#include <span>
#include <string_view>

// Pixels on their way between the host and textures.

namespace orvitone {

/// Uploads rows of RGBA floats, or takes them from an OpenCL buffer.
class Rgba2Texture : public Function {
public:
    /// Without a buffer it waits for `set`.
    Rgba2Texture(CommandQueue queue, const void* buffer, std::size_t width, std::size_t height,
                 bool is_device_buffer = false, bool is_half_float = false,
                 std::string kernel_name = "kernel_buffer_to_texture", bool wait_until_completed = false,
                 std::string library_path = {});

    void set(const void* buffer, std::size_t width, std::size_t height, bool is_device_buffer = false);
    const TexturePointer& get_texture() const { return m_texture; }

private:
    bool m_isHalfFloat;
    TexturePointer m_texture;
};

/// Reads a texture back when constructed: into host memory with room for all of it, as it lies in the
/// texture, or into an OpenCL buffer. Throws when that fails.
class RgbaFromTexture : public Function {
public:
    RgbaFromTexture(CommandQueue queue, void* buffer, const TexturePointer& texture,
                    bool is_device_buffer = false, bool is_half_float = false,
                    std::string kernel_name = "kernel_texture_to_buffer", bool wait_until_completed = false,
                    std::string library_path = {});
};

/// Rows of RGBA pixels in the pixel format that was asked for.
struct DecodedImage {
    std::vector<std::uint8_t> pixels;
    std::size_t width = 0;
    std::size_t height = 0;
};

/// Decodes an image file. As floats, white is a little less than 1 in integer images: 255 becomes 255 / 256.
std::expected<DecodedImage, Error> decode_image(std::string_view file,
                                                TextureDesc::PixelFormat format = TextureDesc::Float);

/// A texture made of an image file or of floats. A failed load keeps the one it has.
class TextureInput {
public:
    explicit TextureInput(CommandQueue queue, TextureDesc::PixelFormat format = TextureDesc::Float)
        : m_queue(queue)
        , m_format(format) {}

    const TexturePointer& get_texture() const { return m_texture; }

    Error load_image(std::string_view file);
    /// RGBA, x fastest, then y, then z.
    Error load_pixels(std::span<const float> pixels, std::size_t width, std::size_t height,
                      std::size_t depth = 1);

protected:
    Error load(std::span<const std::byte> pixels, const TextureDesc& desc);

private:
    CommandQueue m_queue;
    TextureDesc::PixelFormat m_format;
    TexturePointer m_texture;
};

} // namespace orvitone
