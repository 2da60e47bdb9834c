#include "shared/lib.h"

#define ORVT_RESAMPLE_KERNEL(name, interpolate)                                                              \
    kernel void name(ORVT_IN_2D(source), ORVT_OUT_2D(destination)) {                                         \
        const Texel2d tex = get_texel(destination);                                                          \
        if (!get_texel_boundary(tex))                                                                        \
            return;                                                                                          \
        const float2 p = source_position(source, tex.size, tex.gid);                                         \
        write_image(destination, interpolate(source, p.x, p.y), tex.gid);                                    \
    }
ORVT_RESAMPLE_KERNEL(kernel_bilinear, tex2D_bilinear)
ORVT_RESAMPLE_KERNEL(kernel_bicubic, tex2D_bicubic)
ORVT_RESAMPLE_KERNEL(kernel_smooth_bicubic, tex2D_smooth_bicubic)
ORVT_RESAMPLE_KERNEL(kernel_box_average, tex2D_box_average)
