/*
 * Reserves four floats for each pixel, with undefined contents, and hands a picture to a kernel as
 * two arguments even when there is none, so that later arguments keep their places.
 */
#include "gpu/PictureBuffer.h"

namespace orvitone {

PictureBuffer PictureBuffer::make(CommandQueue queue, std::size_t width, std::size_t height) {
    return {MemoryHolder::Make(queue, nullptr, width * height * sizeof(math::float4), DeviceOnly),
            {static_cast<int>(width), static_cast<int>(height)}};
}

void PictureBuffer::addTo(CommandEncoder& encoder) const {
    if (memory)
        encoder.add(memory, size);
    else
        encoder.add(nullptr, size);
}

} // namespace orvitone
