#include "shared/lib.h"

kernel void kernel_orvitone_pass(read_only image2d_t source, write_only image2d_t destination) {
    const Texel2d tex = get_texel(destination);
    if (get_texel_boundary(tex))
        write_image(destination, sampled_color(source, tex.size, tex.gid), tex.gid);
}
