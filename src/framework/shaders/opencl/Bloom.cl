#include "gpu/kernels/glow.h"
#include "shared/planes.h"

// The means of the colours after what isn't bright enough to glow got darker. A light must be as large as one
// texel of the source.
kernel void kernel_bloom_lights(const global float4* source, int2 fine, global float* planes, int2 size,
                                float upper, float falloff) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (any(gid >= size))
        return;
    const int2 from = gid * fine / size, to = (gid + 1) * fine / size;
    float3 lights = 0.0f;
    float luma = 0.0f;
    for (int y = from.y; y < to.y; ++y)
        for (int x = from.x; x < to.x; ++x) {
            const float3 color = source[(size_t)y * fine.x + x].xyz;
            luma += lum(color);
            lights += lum(color) >= upper ? color : color * (1.0f - falloff);
        }
    const float share = 1.0f / convert_float((to.x - from.x) * (to.y - from.y));
    for (int i = 0; i < 3; ++i)
        planes[plane_index(size, ORVT_BloomLights + i, gid)] = lights[i] * share;
    planes[plane_index(size, ORVT_BloomLuma, gid)] = luma * share;
    planes[plane_index(size, ORVT_BloomSurroundings, gid)] = lum(lights) * share;
}

// The light that leaves a pixel: most at edges, and little inside large bright areas.
kernel void kernel_bloom_emitters(global float* planes, int2 size, float level) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (any(gid >= size))
        return;
    const float darkness = clamp(1.0f - planes[plane_index(size, ORVT_BloomSurroundings, gid)], 0.0f, 1.0f);
    const float edge = fmax(planes[plane_index(size, ORVT_BloomEdges, gid)],
                            planes[plane_index(size, ORVT_BloomEdges + 1, gid)]);
    for (int i = 0; i < 3; ++i)
        planes[plane_index(size, ORVT_BloomLights + i, gid)] *= exp2(level) * darkness * edge;
}

kernel void kernel_bloom_light(const global float* planes, int2 size, global float4* light, int2 light_size) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (any(gid >= size))
        return;
    const global float* red = planes + plane_index(size, ORVT_BloomLights, gid);
    const size_t plane = plane_index(size, 1, (int2)(0, 0));
    light[gid.y * size.x + gid.x] = (float4)(red[0], red[plane], red[2 * plane], 1.0f);
}
