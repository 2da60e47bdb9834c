#include "shared/lib.h"

#include "shared/blend.h"

// Levels: stretches what lies between the two points to 0..1.
kernel void kernel_film_expand(ORVT_IN_2D(source), ORVT_OUT_2D(destination), float black_point,
                               float white_point, float impact, int mode) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 c = sampled_color(source, tex.size, tex.gid);
    const float range = white_point - black_point;
    const float4 expanded = range == 0.0f ? select((float4)(0.0f), (float4)(1.0f), c > black_point)
                                          : clamp((c - black_point) / range, 0.0f, 1.0f);
    write_image(destination, (float4)(blend(c, expanded, mode, impact).xyz, c.w), tex.gid);
}
