#include "shared/vignette.h"

kernel void kernel_vignette(ORVT_IN_2D(source), ORVT_OUT_2D(destination), ORVT_Vignette vignette,
                            int2 picture, int2 first) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float2 position = convert_float2(tex.gid + first) + 0.5f;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    write_image(destination, vignetted(in, vignette, picture, position), tex.gid);
}
