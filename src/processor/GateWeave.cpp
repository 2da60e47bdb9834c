#include "processor/GateWeave.h"

#include "gpu/PictureRows.h"

#include <cmath>

namespace orvitone {

void GateWeaveKernel::work() {
    const states::GateWeave& weave = state().gate_weave;
    const CommandEncoder::Size size(get_destination());
    const float width = static_cast<float>(size.width), height = static_cast<float>(size.height);
    // The picture turns about its centre. Its pixels are measured at their corners, and interpolated between
    // their centres.
    const float x = weave.scale * std::cos(weave.angle), y = -weave.scale * std::sin(weave.angle);
    const math::float2 start = {
        width * (weave.translate_x + 0.5f) - (width * x - height * y) / 2 - 0.5f,
        height * (weave.translate_y + 0.5f) - (width * y + height * x) / 2 - 0.5f,
    };
    const PictureRows source(get_source());
    const TexturePointer frame = source.copy(get_command_queue(), 0, source.size()[1]);
    run(size, frame, get_destination(), start, math::float2{x, y});
}

} // namespace orvitone
