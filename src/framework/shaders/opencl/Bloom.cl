#include "shared/lib.h"

// Darkens what isn't bright enough to glow.
kernel void kernel_glowUpperThreshold(read_only image2d_t source, write_only image2d_t destination,
                                      float upper, float falloff) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = read_image(source, tex.gid);
    const float kept = lum(in.xyz) >= upper ? 1.0f : 1.0f - falloff;
    write_image(destination, (float4)(in.xyz * kept, in.w), tex.gid);
}

// The light that leaves a pixel: most at edges, and little inside large bright areas.
kernel void kernel_glowEmitters(read_only image2d_t lights, write_only image2d_t destination,
                                read_only image2d_t surroundings, read_only image2d_t edges, float level) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = read_image(lights, tex.gid);
    const float4 edge = read_image(edges, tex.gid);
    const float darkness = lum(clamp(1.0f - read_image(surroundings, tex.gid).xyz, 0.0f, 1.0f));
    const float gain = exp2(level) * darkness * fmax(edge.x, edge.y);
    write_image(destination, (float4)(in.xyz * gain, in.w), tex.gid);
}

kernel void kernel_glowBlender(read_only image2d_t source, write_only image2d_t destination,
                               read_only image2d_t glow, uint mode, float lights_mask_level, float impact,
                               float saturation) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float3 light = fmax(sampled_color(glow, tex.size, tex.gid).xyz, 0.0f);
    // The fourth root of the luminance.
    const float luma = sqrt(sqrt(fmax(lum(in.xyz), 0.0f)));
    const float room = clamp(1.0f - luma * lights_mask_level, 0.0f, 1.0f);
    const float3 added = clamp(light * room * impact, 0.0f, 1.0f);
    const float3 result = mix((float3)(lum(added)), added, saturation);
    write_image(destination, (float4)(mode ? result : in.xyz + result, in.w), tex.gid);
}
