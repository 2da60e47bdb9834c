/*
 * Gives kernels strips of a picture that lies in a texture, in a tightly packed float buffer or in
 * host pixels with padded rows. Reading tries to share the memory first and copies only when that
 * fails; storing copies a part back to its place. For host pixels, give_to_host comes after the
 * last store.
 */
#include "gpu/PictureRows.h"

namespace orvitone {

// The size is read before the texture is moved from, which relies on m_size being declared ahead
// of m_texture.
PictureRows::PictureRows(TexturePointer texture)
    : m_size(static_cast<int>(texture->get_width()), static_cast<int>(texture->get_height()))
    , m_texture(std::move(texture)) {}

PictureRows::PictureRows(PictureBuffer buffer)
    : m_size(buffer.size[0], buffer.size[1])
    , m_memory(std::move(buffer.memory))
    , m_pitch(static_cast<unsigned>(m_size.width) * sizeof(math::float4)) {}

// The last row counts without its padding, as the host's memory may end there: 100 BGR pixels of 8
// bits in 3 rows with a step of 320 take 2 * 320 + 300 = 940 bytes. At least one row is needed.
PictureRows::PictureRows(CommandQueue queue, const cv::Mat& pixels)
    : m_size(pixels.size())
    , m_memory(MemoryHolder::Share(queue, pixels.data,
                                   pixels.step * static_cast<std::size_t>(pixels.rows - 1) +
                                       pixels.elemSize() * static_cast<std::size_t>(pixels.cols)))
    , m_pitch(static_cast<unsigned>(pixels.step))
    , m_valueBytes(static_cast<unsigned>(pixels.elemSize1())) {}

PictureBuffer PictureRows::buffer() const {
    // Kernels that take a PictureBuffer know only its width and height, so padded rows or smaller
    // values don't qualify.
    const bool isBuffer =
        m_memory && !isOpaque() && m_pitch == static_cast<unsigned>(m_size.width) * sizeof(math::float4);
    return isBuffer ? PictureBuffer{m_memory, {m_size.width, m_size.height}} : PictureBuffer();
}

TexturePointer PictureRows::view(CommandQueue queue, const cv::Rect& part) const {
    // A view consists of whole rows, so a narrower part can't be shared.
    if (part.width != m_size.width)
        return nullptr;
    const auto first = static_cast<std::size_t>(part.y);
    if (m_texture)
        return TextureHolder::View(m_texture, first, static_cast<std::size_t>(part.height));
    return buffer().memory ? TextureHolder::View(queue, TextureDesc::scratch(part.width, part.height),
                                                 m_memory->get_memory(), first * m_pitch)
                           : nullptr;
}

TexturePointer PictureRows::read(CommandQueue queue, const cv::Rect& part) const {
    // A shared strip is the picture's own memory, so writing to it would change the picture.
    if (TexturePointer shared = view(queue, part))
        return shared;
    const TexturePointer strip = TextureHolder::Make(queue, TextureDesc::scratch(part.width, part.height));
    const CommandEncoder::Size size(strip);
    if (m_texture)
        Function(queue, "kernel_copy_part").run(size, m_texture, strip, part.tl(), cv::Point(), part.size());
    else
        Function(queue, "kernel_load_pixels").run(size, m_memory, m_pitch, m_valueBytes, strip, part.tl());
    return strip;
}

void PictureRows::store(const TexturePointer& strip, cv::Point first, const cv::Rect& part) const {
    const CommandQueue queue = strip->get_command_queue();
    const CommandEncoder::Size size(static_cast<std::size_t>(part.width),
                                    static_cast<std::size_t>(part.height));
    // The part's place within the strip: if the strip begins at row 96 and the part at row 100,
    // copying starts at the strip's row 4.
    const cv::Point from = part.tl() - first;
    if (m_texture)
        Function(queue, "kernel_copy_part").run(size, strip, m_texture, from, part.tl(), part.size());
    else
        Function(queue, "kernel_store_pixels")
            .run(size, strip, from, part.size(), m_memory, m_pitch, m_valueBytes, part.tl());
}

Error PictureRows::give_to_host() const {
    // A texture has nothing to bring back and counts as success.
    return m_memory ? m_memory->give_to_host() : Error();
}

} // namespace orvitone
