#include "shared/lib.h"

#include "shared/lut3d.h"

// Turns a camera's colours into working colours.
kernel void kernel_orvitone_camera_profile(ORVT_IN_2D(inTexture), ORVT_OUT_2D(outTexture),
                                           read_only image3d_t camera_lut,
                                           const global float4* camera_entries) {
    const Texel2d tex = get_texel(outTexture);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(inTexture, tex.size, tex.gid);
    write_image(outTexture, (float4)(read_lut3d(camera_lut, camera_entries, in.xyz).xyz, in.w), tex.gid);
}
