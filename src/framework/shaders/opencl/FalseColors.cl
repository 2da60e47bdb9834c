#include "shared/lib.h"

// From black to white; the last one is for white alone.
constant float3 kORVT_False_Colors[] = {
    (float3)(0.28f, 0.16f, 0.31f), (float3)(0.16f, 0.36f, 0.53f), (float3)(0.22f, 0.48f, 0.61f),
    (float3)(0.30f, 0.59f, 0.65f), (float3)(0.42f, 0.60f, 0.63f), (float3)(0.51f, 0.55f, 0.48f),
    (float3)(0.48f, 0.70f, 0.35f), (float3)(0.59f, 0.64f, 0.59f), (float3)(0.84f, 0.53f, 0.50f),
    (float3)(0.87f, 0.66f, 0.64f), (float3)(0.85f, 0.86f, 0.78f), (float3)(0.95f, 0.93f, 0.52f),
    (float3)(1.00f, 0.97f, 0.33f), (float3)(0.95f, 0.65f, 0.23f), (float3)(0.93f, 0.27f, 0.18f),
    (float3)(0.80f, 0.10f, 0.05f),
};

kernel void kernel_falseColor(ORVT_IN_2D(source), ORVT_OUT_2D(destination)) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float luma = clamp(dot(in.xyz, kORVT_Y_YUV_factor), 0.0f, 1.0f);
    // White may be a rounding error short of 1.
    const int index = convert_int(luma * 15.0f + 0.0001f);
    write_image(destination, (float4)(kORVT_False_Colors[index], in.w), tex.gid);
}

kernel void kernel_clipping_colors(ORVT_IN_2D(source), ORVT_OUT_2D(destination), float low, float high) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float luma = lum(in.xyz);
    const float3 clipped = luma >= high ? (float3)(1.0f, 0.0f, 0.0f) : in.xyz;
    write_image(destination, (float4)(luma <= low ? (float3)(0.0f, 0.0f, 1.0f) : clipped, in.w), tex.gid);
}
