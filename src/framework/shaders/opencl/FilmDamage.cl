#include "shared/film_gate.h"

// Adds the light of one patch to the part of the picture that begins at the origin, or takes it away. The
// rows lead from the picture into the patch, of which each pixel takes the mean of samples x samples places.
kernel void kernel_orvitone_patch_overlay(ORVT_IN_2D(source), ORVT_OUT_2D(destination), ORVT_IN_2D(patch),
                                          const global ushort4* gate, ORVT_FilmGate view, int2 picture,
                                          int2 first, int2 origin, float3 to_x, float3 to_y, float3 to_w,
                                          int samples, float opacity, float chromaticity, uint inverse) {
    const int2 p = origin + (int2)(get_global_id(0), get_global_id(1)), gid = p - first;
    if (any(gid >= get_image_dim(destination)))
        return;
    float3 light = 0.0f;
    for (int i = 0; i < samples * samples; ++i) {
        const float2 place = (convert_float2((int2)(i % samples, i / samples)) + 0.5f) / samples;
        const float3 at = (float3)(convert_float2(p) + place, 1.0f);
        const float w = dot(to_w, at);
        const float2 in_patch = (float2)(dot(to_x, at), dot(to_y, at)) / w;
        if (w > 0.0f && all(in_patch >= 0.0f) && all(in_patch <= 1.0f))
            light += read_image(patch, in_patch).xyz;
    }
    if (all(light == 0.0f))
        return;
    light /= samples * samples;
    if (gate)
        light *= film_beside_holes(gate, view, picture, p);

    // What is faint becomes blue.
    const float luma = lum(light);
    const float amount = sqrt(opacity * (inverse ? 0.99f * luma * luma : 1.0f));
    const float3 tint = (float3)(amount * luma * luma, amount * curve_pow(luma, 0.9f), 1.0f);
    light *= mix((float3)(1.0f), tint, chromaticity);

    const float4 c = read_image(source, gid);
    const float3 lit = clamp(inverse ? c.xyz - light : c.xyz + light, 0.0f, 1.0f);
    write_image(destination, (float4)(mix(c.xyz, lit, luma * opacity), c.w), gid);
}
