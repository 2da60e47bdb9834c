#include "shared/lib.h"

#include "shared/white_balance.h"

kernel void kernel_white_balance(ORVT_IN_2D(source), ORVT_OUT_2D(destination), float temperature,
                                 float tint) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 c = sampled_color(source, tex.size, tex.gid);
    write_image(destination, (float4)(source_white_balance(c.xyz, temperature, tint), c.w), tex.gid);
}
