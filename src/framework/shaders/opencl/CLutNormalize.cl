#include "shared/lib.h"

#include "shared/color_spaces.h"

// Film profiles expect pictures with the sRGB curve: forward is from Rec. 709 to there.
kernel void kernel_orvitone_clut_normalize(read_only image2d_t inTexture, write_only image2d_t outTexture,
                                           uint direction) {
    const Texel2d tex = get_texel(outTexture);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(inTexture, tex.size, tex.gid);
    const float3 rgb = direction == ORVT_Forward ? ORVTrgb2srgb(rec709_gamma22_to_rec709_linear(in.xyz))
                                                 : ORVTsrgb2rgb(rec709_linear_to_rec709_gamma22(in.xyz));
    write_image(outTexture, (float4)(rgb, in.w), tex.gid);
}
