#include "shared/color_spaces.h"
#include "shared/lib.h"

// Kernels over lines of 2 * reach + 1 pixels of a picture in a buffer; run along rows and then along columns
// they cover a square.

#define ORVT_LINE_KERNEL(name, start, add, finish)                                                           \
    kernel void name(const global float4* source, int2 source_size, global float4* destination, int2 size,   \
                     int reach, int2 step) {                                                                 \
        const int2 gid = (int2)(get_global_id(0), get_global_id(1));                                         \
        if (any(gid >= size))                                                                                \
            return;                                                                                          \
        const int2 last = source_size - 1;                                                                   \
        const int2 center = gid * source_size / max(size - 1, 1);                                            \
        float4 result = start;                                                                               \
        for (int i = -reach; i <= reach; ++i) {                                                              \
            const int2 p = clamp(center + i * step, 0, last);                                                \
            result = add(result, source[p.y * source_size.x + p.x]);                                         \
        }                                                                                                    \
        const int2 p = min(center, last);                                                                    \
        destination[gid.y * size.x + gid.x] = finish(result, reach, source[p.y * source_size.x + p.x]);      \
    }

FN float4 extreme(float4 result, int reach, float4 center) {
    return result;
}
ORVT_LINE_KERNEL(kernel_dilate, 0.0f, fmax, extreme)
ORVT_LINE_KERNEL(kernel_erode, 1.0f, fmin, extreme)

// The picture is in L*a*b*. Each pass keeps to the colours that RGB can show.
FN float4 plus(float4 a, float4 b) {
    return a + b;
}
FN float4 average_saturation(float4 result, int reach, float4 center) {
    const float2 ab = result.yz / convert_float(2 * reach + 1);
    return to_float4(ORVTrgb2lab(ORVTlab2rgb((float3)(center.x, ab))), center.w);
}
ORVT_LINE_KERNEL(kernel_saturation_average, 0.0f, plus, average_saturation)

kernel void kernel_texture_to_lab(ORVT_IN_2D(source), global float4* picture) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    const int2 size = get_image_dim(source);
    if (any(gid >= size))
        return;
    const float4 color = read_image(source, gid);
    picture[gid.y * size.x + gid.x] = to_float4(ORVTrgb2lab(color.xyz), color.w);
}
kernel void kernel_lab_to_texture(const global float4* picture, ORVT_OUT_2D(destination)) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 color = picture[tex.gid.y * tex.size.x + tex.gid.x];
    write_image(destination, to_float4(ORVTlab2rgb(color.xyz), color.w), tex.gid);
}
