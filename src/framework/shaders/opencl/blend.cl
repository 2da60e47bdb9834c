#include "shared/blend.h"
#include "shared/lib.h"

FN float4 interpolated_color(InImage2D source, int2 size, int2 gid, ORVT_InterpolationMode mode) {
    switch (mode) {
    case ORVT_Bicubic:
        return bicubic_sampled_color(source, size, gid);
    case ORVT_Smooth_Bicubic:
        return smooth_bicubic_sampled_color(source, size, gid);
    case ORVT_BoxAverage:
        return box_average_sampled_color(source, size, gid);
    default:
        return sampled_color(source, size, gid);
    }
}

kernel void kernel_blend(ORVT_IN_2D(source), ORVT_OUT_2D(destination), ORVT_IN_2D(overlay), uint has_mask,
                         float opacity, ORVT_BlendingMode mode, ORVT_InterpolationMode int_mode,
                         ORVT_IN_2D(mask)) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 base = interpolated_color(source, tex.size, tex.gid, int_mode);
    const float4 color = interpolated_color(overlay, tex.size, tex.gid, int_mode);
    float4 amount = opacity;
    if (has_mask)
        amount *= bicubic_sampled_color(mask, tex.size, tex.gid);
    write_image(destination, blend(base, mix(base, color, color.w), mode, amount), tex.gid);
}

// Lays an overlay on the source at an offset in pixels.
kernel void kernel_overlay_image(ORVT_IN_2D(source), ORVT_OUT_2D(destination), ORVT_IN_2D(overlay),
                                 float opacity, uint is_h_flipped, uint is_v_flipped, float2 offset) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const int2 size = get_image_dim(overlay);
    int2 p = convert_int2(convert_float2(tex.gid) - offset);
    float4 color = 0.0f;
    if (all(p >= 0) && all(p < size)) {
        if (is_h_flipped)
            p.x = size.x - 1 - p.x;
        if (is_v_flipped)
            p.y = size.y - 1 - p.y;
        color = read_image(overlay, p);
    }
    const float4 base = sampled_color(source, tex.size, tex.gid);
    write_image(destination, blend(base, mix(base, color, color.w), ORVT_Normal, opacity), tex.gid);
}
