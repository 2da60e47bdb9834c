#include "shared/lib.h"

// Lights glow into the dark, not into other lights.
kernel void kernel_halation_mask(read_only image2d_t source, write_only image2d_t destination, float low,
                                 float high) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float4 light = soft_edge(clamp(low, 0.0f, 1.0f), clamp(high, 0.0f, 1.0f), in);
    write_image(destination, 1.0f - light, tex.gid);
}

kernel void kernel_halation_contrast(read_only image2d_t source, write_only image2d_t destination,
                                     float low) {
    const Texel2d tex = get_texel(destination);
    if (get_texel_boundary(tex))
        write_image(destination, soft_edge(low, 1.0f, read_image(source, tex.gid)), tex.gid);
}

// One texture for what the last kernel has to interpolate.
kernel void kernel_halation_light(read_only image2d_t picture, write_only image2d_t destination,
                                  read_only image2d_t glow, read_only image2d_t mask) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float3 light = fmax(read_image(picture, tex.gid), read_image(glow, tex.gid)).xyz;
    write_image(destination, (float4)(light, lum(read_image(mask, tex.gid).xyz)), tex.gid);
}

// Light goes through the red layer last, so it is there that most of it comes back.
kernel void kernel_halation_layer(read_only image2d_t source, write_only image2d_t destination,
                                  read_only image2d_t halation, uint mask_mode, float impact,
                                  float scattering, float scattering_amp, float defringe) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 source_color = sampled_color(source, tex.size, tex.gid);
    const float4 light = sampled_color(halation, tex.size, tex.gid);
    const float3 in = source_color.xyz;

    float3 added = clamp(light.xyz - in, 0.0f, 1.0f);
    added.x = clamp(fmax(1.2f * added.x, added.y), 0.0f, 1.0f);
    added.y = fmin(0.892f * added.x, added.y);
    const float3 lit = in + light.w * curve_pow(added, (1.87f - scattering / 1.8f) / 1.2f);

    const float scattered = scattering * dot(in, (float3)(0.631f, 0.1845f, 0.1845f));
    const float3 log_lit = log2(fmax(lit, 0.0f));
    const float3 spread = clamp(exp2((float3)(0.20f * scattering_amp, 0.95f, 1.1f) * log_lit), 0.0f, 1.0f);
    float3 glow = clamp(mix(lit, spread, scattered * exp2(2.4f * log_lit.x)) - in, 0.0f, 1.0f);
    glow.y = mix(0.732f * fmin(glow.x, glow.y), glow.y, glow.x);

    float3 result = in + glow;
    result.z *= 1.0f - defringe * glow.x;
    result = mix(in, result, impact);
    if (mask_mode)
        result = clamp(result - in, 0.0f, 1.0f);
    write_image(destination, (float4)(result, source_color.w), tex.gid);
}
