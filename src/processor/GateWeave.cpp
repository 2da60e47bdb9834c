#include "processor/GateWeave.h"

#include <cmath>

namespace orvitone {

void GateWeaveKernel::work() {
    const states::GateWeave& weave = state().gate_weave;
    const float width = static_cast<float>(place().picture[0]),
                height = static_cast<float>(place().picture[1]);
    // The picture turns about its centre. Its pixels are measured at their corners, and interpolated between
    // their centres.
    const float x = weave.scale * std::cos(weave.angle), y = -weave.scale * std::sin(weave.angle);
    const math::float2 start = {
        width * (weave.translate_x + 0.5f) - (width * x - height * y) / 2 - 0.5f,
        height * (weave.translate_y + 0.5f) - (width * y + height * x) / 2 - 0.5f,
    };
    run(CommandEncoder::Size(get_destination()), get_destination(), picture(), start, math::float2{x, y},
        place().first);
}

} // namespace orvitone
