#include "processor/FilmKernel.h"

#include <algorithm>

namespace orvitone {

TextureDesc FilmKernel::reduced_source(float scale) const {
    TextureDesc desc = get_source()->get_desc();
    const auto reduce = [scale](std::size_t size) {
        return scale < 1 ? static_cast<std::size_t>(std::max(static_cast<float>(size) * scale, 1.0f)) : size;
    };
    desc.width = reduce(desc.width);
    desc.height = reduce(desc.height);
    desc.mem_flags = DeviceOnly;
    return desc;
}

} // namespace orvitone
