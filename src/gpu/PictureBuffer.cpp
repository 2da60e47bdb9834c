#include "gpu/PictureBuffer.h"

namespace orvitone {

PictureBuffer PictureBuffer::make(CommandQueue queue, std::size_t width, std::size_t height) {
    return {MemoryHolder::Make(queue, nullptr, width * height * sizeof(math::float4), DeviceOnly),
            {static_cast<int>(width), static_cast<int>(height)}};
}

PictureBuffer PictureBuffer::copy(const TexturePointer& texture, bool wait_until_completed) {
    const CommandQueue queue = texture->get_command_queue();
    PictureBuffer picture = make(queue, texture->get_width(), texture->get_height());
    Function(queue, "kernel_texture_to_buffer", wait_until_completed)
        .run(CommandEncoder::Size(texture), texture, picture.memory);
    return picture;
}

void PictureBuffer::addTo(CommandEncoder& encoder) const {
    if (memory)
        encoder.add(memory, size);
    else
        encoder.add(nullptr, size);
}

} // namespace orvitone
