#include "shared/lib.h"

kernel void kernel_orvitone_pass(ORVT_IN_2D(source), ORVT_OUT_2D(destination)) {
    const Texel2d tex = get_texel(destination);
    if (get_texel_boundary(tex))
        write_image(destination, sampled_color(source, tex.size, tex.gid), tex.gid);
}
