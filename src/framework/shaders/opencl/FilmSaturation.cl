#include "shared/lib.h"

#include "shared/blend.h"

// From grey to the full colour. The result is opaque.
kernel void kernel_film_saturation(ORVT_IN_2D(source), ORVT_OUT_2D(destination), float saturation) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float3 c = sampled_color(source, tex.size, tex.gid).xyz;
    write_image(destination, (float4)(blend((float3)(lum(c)), c, ORVT_Normal, saturation), 1.0f), tex.gid);
}
