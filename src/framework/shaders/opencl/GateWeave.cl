#include "shared/lib.h"

// Moves the frame; where the moved frame has no picture, the destination keeps its own. The first pixel lies
// at `start`, and the next one in its row by `direction` further.
kernel void kernel_gate_weave(ORVT_IN_2D(frame), ORVT_OUT_2D(destination), float2 start, float2 direction) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float2 gid = convert_float2(tex.gid);
    const float2 p = start + gid.x * direction + gid.y * (float2)(-direction.y, direction.x);
    if (all(p >= -0.5f) && all(p <= convert_float2(get_image_dim(frame)) - 0.5f))
        write_image(destination, bilinear(frame, p, 0), tex.gid);
}
