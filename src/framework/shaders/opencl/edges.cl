#include "shared/lib.h"

kernel void kernel_texture_to_luma(ORVT_IN_2D(source), global float* luma) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    const int2 size = get_image_dim(source);
    if (all(gid < size))
        luma[gid.y * size.x + gid.x] = lum(read_image(source, gid).xyz);
}

// As linear_normalized_sampler reads an image, which takes long on CPU devices.
FN float sampled_luma(global const float* luma, int2 size, float2 coords) {
    const float2 mirrored = 1.0f - fabs(1.0f - fabs(coords));
    const float2 p = mirrored * convert_float2(size) - 0.5f;
    const int2 i = floor_to_int(p);
    const float2 f = p - convert_float2(i);
    const int2 low = clamp(i, 0, size - 1), high = clamp(i + 1, 0, size - 1);
    global const float* top = luma + low.y * size.x;
    global const float* bottom = luma + high.y * size.x;
    return mix(mix(top[low.x], top[high.x], f.x), mix(bottom[low.x], bottom[high.x], f.x), f.y);
}

// Red shows edges across rows, green those along them, blue and alpha where both meet.
kernel void kernel_derivative_edges(global const float* luma, ORVT_OUT_2D(destination), float radius,
                                    float edgeStrength) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float2 center = convert_float2(tex.gid) / convert_float2(max(tex.size - 1, 1));
    const float2 step = radius / convert_float2(tex.size);
    float2 derivative = 0.0f;
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            const float2 side = (float2)(x, y);
            derivative += side * sampled_luma(luma, tex.size, center + side * step);
        }
    const float l = luma[tex.gid.y * tex.size.x + tex.gid.x];
    const float mask = clamp(exp(1.0f - l * l), 0.0f, 1.0f);
    const float2 g = derivative * derivative * edgeStrength * mask;
    const float both = g.x * g.y;
    const float4 edges = (float4)(g, both > 0.02f ? 1.0f : both, both);
    write_image(destination, clamp(3.0f * clamp(edges, 0.0f, 1.0f), 0.0f, 1.0f), tex.gid);
}
