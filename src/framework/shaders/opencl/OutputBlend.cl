#include "shared/lib.h"

// The alpha stays that of the unprocessed picture.
kernel void kernel_orvitone_output_blend(ORVT_IN_2D(processed), ORVT_OUT_2D(destination),
                                         ORVT_IN_2D(unprocessed), float opacity) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 film = sampled_color(processed, tex.size, tex.gid);
    const float4 source = sampled_color(unprocessed, tex.size, tex.gid);
    write_image(destination, (float4)(mix(source.xyz, film.xyz, opacity), source.w), tex.gid);
}
