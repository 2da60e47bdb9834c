#include "shared/wide.h"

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
        write_image(destination, soft_edge(low, 1.0f, sampled_color(source, tex.size, tex.gid)), tex.gid);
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

#define ORVT_LANES
#include "shared/halation.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/halation.h"
#undef ORVT_LANES
