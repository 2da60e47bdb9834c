#include "shared/lib.h"

kernel void kernel_crop(ORVT_IN_2D(source), ORVT_OUT_2D(destination), int origin_left, int origin_top) {
    const Texel2d tex = get_texel(destination);
    if (get_texel_boundary(tex))
        write_image(destination, read_image(source, tex.gid + (int2)(origin_left, origin_top)), tex.gid);
}

kernel void kernel_flip(ORVT_IN_2D(source), ORVT_OUT_2D(destination), uint horizon, uint vertical) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const int2 mirrored = tex.size - 1 - tex.gid;
    const int2 from = (int2)(horizon ? mirrored.x : tex.gid.x, vertical ? mirrored.y : tex.gid.y);
    write_image(destination, read_image(source, from), tex.gid);
}

// up: 1 turns counter-clockwise, 2 clockwise, anything else not at all.
kernel void kernel_rotate90(ORVT_IN_2D(source), ORVT_OUT_2D(destination), int up) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    int2 from = tex.gid;
    if (up == 1)
        from = (int2)(tex.size.y - 1 - tex.gid.y, tex.gid.x);
    else if (up == 2)
        from = (int2)(tex.gid.y, tex.size.x - 1 - tex.gid.x);
    write_image(destination, read_image(source, from), tex.gid);
}
