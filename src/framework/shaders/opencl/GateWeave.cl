#include "shared/lib.h"

// Moves the frame; where the moved frame has no picture, the destination keeps its own.
kernel void kernel_gate_weave(read_only image2d_t source, write_only image2d_t destination, float scale,
                              float x, float y, float angle) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float2 size = convert_float2(tex.size);
    // Rotation needs square units.
    const float2 square = (float2)(1.0f, size.y / size.x);
    const float2 uv = scale * (convert_float2(tex.gid) / size - 0.5f) * square;
    const float c = cos(angle), s = sin(angle);
    const float2 turned = (float2)(c * uv.x + s * uv.y, c * uv.y - s * uv.x) / square;
    const float2 p = turned + (float2)(x, y) + 0.5f;
    if (all(p >= 0.0f) && all(p <= 1.0f))
        write_image(destination, read_image(source, p), tex.gid);
}
