#include "shared/lib.h"

// Moves the frame; where the moved frame has no picture, it keeps its own. The picture's first pixel lies at
// `start`, and the next one in its row by `direction` further.
kernel void kernel_gate_weave(ORVT_OUT_2D(destination), const global float4* frame, int2 picture,
                              float2 start, float2 direction, int2 first) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float2 gid = convert_float2(tex.gid + first);
    const float2 p = start + gid.x * direction + gid.y * (float2)(-direction.y, direction.x);
    const bool moves = all(p >= -0.5f) && all(p <= convert_float2(picture) - 0.5f);
    write_image(destination, bilinear(frame, picture, moves ? p : gid), tex.gid);
}
