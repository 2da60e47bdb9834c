#include "shared/lib.h"

// Between textures and tightly packed RGBA floats.

kernel void kernel_buffer_to_texture(const global float4* p_Input, ORVT_OUT_2D(destination)) {
    const Texel2d tex = get_texel(destination);
    if (get_texel_boundary(tex))
        write_image(destination, p_Input[tex.gid.y * tex.size.x + tex.gid.x], tex.gid);
}

kernel void kernel_texture_to_buffer(ORVT_IN_2D(source), global float4* p_Output) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    const int2 size = get_image_dim(source);
    if (all(gid < size))
        p_Output[gid.y * size.x + gid.x] = read_image(source, gid);
}
