#include "shared/lib.h"

// Of masks the stronger one shows.
kernel void kernel_halation_bloom_mixer(read_only image2d_t halation, write_only image2d_t destination,
                                        read_only image2d_t bloom, uint mask_mode) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = read_image(halation, tex.gid);
    const float3 glow = read_image(bloom, tex.gid).xyz;
    write_image(destination, (float4)(mask_mode ? fmax(in.xyz, glow) : in.xyz + glow, in.w), tex.gid);
}
