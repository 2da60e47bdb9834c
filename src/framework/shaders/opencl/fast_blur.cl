#include "shared/lib.h"

// A blur along columns or rows whose taps lie between two texels each, where interpolation gives both at
// once. As all interpolation does, the taps look 0.1 texels up and left. Across the line that is one blend
// for all of them: it is done once, before the pass along the rows and after the one along the columns.

kernel void kernel_image_to_blur(ORVT_IN_2D(source), global float4* picture, int2 size) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (all(gid < size))
        picture[gid.y * size.x + gid.x] =
            mix(sampled_color(source, size, gid), sampled_color(source, size, gid - (int2)(0, 1)),
                ORVT_SAMPLE_BIAS);
}

kernel void kernel_blur_to_image(ORVT_OUT_2D(destination), const global float4* picture) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const global float4* line = picture + tex.gid.y * tex.size.x;
    write_image(destination, mix(line[tex.gid.x], line[max(tex.gid.x - 1, 0)], ORVT_SAMPLE_BIAS), tex.gid);
}

FN float4 between_texels(const global float4* line, int stride, int last, float position) {
    const float p = position - ORVT_SAMPLE_BIAS;
    const int i = floor_to_int(p);
    return mix(line[max(i, 0) * stride], line[min(i + 1, last) * stride], p - convert_float(i));
}

// Each tap is a weight and a distance, and counts on both sides.
kernel void kernel_convolve2_line(const global float4* source, global float4* destination, int2 size,
                                  const global float2* taps, int samples, int2 direction) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (any(gid >= size))
        return;
    const int stride = direction.x ? 1 : size.x;
    const int last = (direction.x ? size.x : size.y) - 1;
    const float position = direction.x ? gid.x : gid.y;
    const global float4* line = source + (direction.x ? gid.y * size.x : gid.x);
    float4 sum = 0.0f;
    for (int i = 0; i < samples; ++i) {
        const float ahead = position + taps[i].y, behind = position - taps[i].y;
        sum += taps[i].x * (between_texels(line, stride, last, ahead > last ? position : ahead) +
                            between_texels(line, stride, last, behind < 0.0f ? position : behind));
    }
    destination[gid.y * size.x + gid.x] = sum;
}
