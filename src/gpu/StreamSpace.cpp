#include "gpu/StreamSpace.h"

namespace orvitone {

static_assert(sizeof(ORVT_StreamSpace) == 240, "the device reads this layout");

StreamSpace::StreamSpace()
    : ORVT_StreamSpace{} {
    const ORVT_Matrix4x4 identity = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
    transform_func.is_identity = 1;
    transform_func.cs_forward_matrix = identity;
    transform_func.cs_inverse_matrix = identity;
    transform_lut = {1, {0, 1, 4}, {0, 1, 4}};
}

StreamSpace passThroughSpace() {
    StreamSpace space;
    space.type = ORVT_Pass;
    space.id = "by_pass";
    space.name = "By Pass";
    return space;
}

} // namespace orvitone
