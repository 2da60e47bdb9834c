#include "gpu/PictureRows.h"

#include <stdexcept>

namespace orvitone {

PictureRows::PictureRows(TexturePointer texture)
    : m_texture(std::move(texture)) {
    if (m_texture)
        m_size = {static_cast<int>(m_texture->get_width()), static_cast<int>(m_texture->get_height())};
}

PictureRows::PictureRows(CommandQueue queue, const cv::Mat& pixels)
    : m_pixels(pixels)
    , m_memory(MemoryHolder::Share(queue, pixels.data,
                                   pixels.step * static_cast<std::size_t>(pixels.rows - 1) +
                                       pixels.elemSize() * static_cast<std::size_t>(pixels.cols)))
    , m_size{pixels.cols, pixels.rows} {}

bool PictureRows::operator==(const PictureRows& other) const {
    return m_texture == other.m_texture && m_pixels.data == other.m_pixels.data;
}

TexturePointer PictureRows::view(CommandQueue queue, int first, int count) const {
    if (m_texture)
        return TextureHolder::View(m_texture, static_cast<std::size_t>(first),
                                   static_cast<std::size_t>(count));
    if (m_pixels.depth() != CV_32F || !m_pixels.isContinuous())
        return nullptr;
    return TextureHolder::View(queue, TextureDesc::scratch(m_size[0], count),
                               const_cast<uchar*>(m_pixels.ptr(first)));
}

TexturePointer PictureRows::read(CommandQueue queue, int first, int count) const {
    const TexturePointer rows = view(queue, first, count);
    return rows ? rows : copy(queue, first, count);
}

TexturePointer PictureRows::copy(CommandQueue queue, int first, int count) const {
    const TexturePointer strip = TextureHolder::Make(queue, TextureDesc::scratch(m_size[0], count));
    const CommandEncoder::Size size(strip);
    if (m_texture)
        Function(queue, "kernel_copy_rows").run(size, m_texture, strip, first, 0, count);
    else
        Function(queue, "kernel_load_pixels")
            .run(size, m_memory, static_cast<unsigned>(m_pixels.step), static_cast<int>(m_pixels.elemSize1()),
                 strip, first);
    return strip;
}

void PictureRows::store(const TexturePointer& strip, int from, int first, int count) const {
    const CommandQueue queue = strip->get_command_queue();
    const CommandEncoder::Size size(strip->get_width(), static_cast<std::size_t>(count));
    if (m_texture)
        Function(queue, "kernel_copy_rows").run(size, strip, m_texture, from, first, count);
    else
        Function(queue, "kernel_store_pixels")
            .run(size, strip, from, count, m_memory, static_cast<unsigned>(m_pixels.step),
                 static_cast<int>(m_pixels.elemSize1()), first);
}

Error PictureRows::give_to_host() const {
    return m_memory ? m_memory->give_to_host() : Error();
}

} // namespace orvitone
