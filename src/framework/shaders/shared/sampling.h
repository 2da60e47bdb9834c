#pragma once

#include "shared/image.h"
#include "shared/math.h"

// Interpolation at a position in source texels. All of them look 0.1 texels up and left of it: the looks that
// users have saved are tuned to that.
#define ORVT_SAMPLE_BIAS 0.1f

// The image begins at the pixel `first` of the picture in which p lies.
FN float4 bilinear(InImage2D image, float2 p, int2 first) {
    const int2 whole = floor_to_int(p);
    const int2 i = whole - first;
    const float2 f = p - convert_float2(whole);
    const float4 top = mix(read_image(image, i), read_image(image, i + (int2)(1, 0)), f.x);
    const float4 bottom = mix(read_image(image, i + (int2)(0, 1)), read_image(image, i + (int2)(1, 1)), f.x);
    return mix(top, bottom, f.y);
}
// The same of a picture in a buffer.
FN float4 bilinear(const global float4* picture, int2 size, float2 p) {
    const int2 i = floor_to_int(p);
    const float2 f = p - convert_float2(i);
    const int2 a = clamp(i, 0, size - 1), b = clamp(i + 1, 0, size - 1);
    const global float4* top = picture + (size_t)a.y * size.x;
    const global float4* bottom = picture + (size_t)b.y * size.x;
    return mix(mix(top[a.x], top[b.x], f.x), mix(bottom[a.x], bottom[b.x], f.x), f.y);
}
FN float4 tex2D_bilinear(InImage2D image, float x, float y) {
    return bilinear(image, (float2)(x, y) - ORVT_SAMPLE_BIAS, (int2)(0));
}

// The four weights of a uniform cubic B-spline.
FN float4 cubic_weights(float a) {
    const float b = 1.0f - a;
    return (float4)(b * b * b, a * a * (3.0f * a - 6.0f) + 4.0f, b * b * (3.0f * b - 6.0f) + 4.0f,
                    a * a * a) /
           6.0f;
}

FN float4 tex2D_bicubic(InImage2D image, float x, float y) {
    const float2 p = (float2)(x, y) - ORVT_SAMPLE_BIAS;
    const int2 i = floor_to_int(p);
    const float4 wx = cubic_weights(p.x - convert_float(i.x));
    const float4 wy = cubic_weights(p.y - convert_float(i.y));
    float4 sum = 0.0f;
    for (int row = 0; row < 4; ++row) {
        const int2 r = i + (int2)(0, row - 1);
        sum += wy[row] *
               (wx.x * read_image(image, r - (int2)(1, 0)) + wx.y * read_image(image, r) +
                wx.z * read_image(image, r + (int2)(1, 0)) + wx.w * read_image(image, r + (int2)(2, 0)));
    }
    return sum;
}

// The same spline over filtered reads, which soften it further.
FN float4 tex2D_smooth_bicubic(InImage2D image, float x, float y) {
    const float2 p = (float2)(x, y) - ORVT_SAMPLE_BIAS;
    const int2 i = floor_to_int(p);
    const float4 wx = cubic_weights(p.x - convert_float(i.x));
    const float4 wy = cubic_weights(p.y - convert_float(i.y));
    const float2 scale = 1.0f / convert_float2(max(get_image_dim(image) - 1, 1));
    float4 sum = 0.0f;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            sum += wx[column] * wy[row] *
                   read_image(image, convert_float2(i + (int2)(column - 1, row - 1)) * scale);
    return sum;
}

FN float4 tex2D_box_average(InImage2D image, float x, float y) {
    const int2 i = floor_to_int((float2)(x, y) - ORVT_SAMPLE_BIAS);
    float4 sum = 0.0f;
    for (int row = -1; row <= 1; ++row)
        for (int column = -1; column <= 1; ++column)
            sum += read_image(image, i + (int2)(column, row));
    return (float4)(sum.xyz / 9.0f, 1.0f);
}

// tex2D_bicubic on one channel that lies in a buffer.
FN float channel_bicubic(global const float* channel, int2 size, float x, float y) {
    const float2 p = (float2)(x, y) - ORVT_SAMPLE_BIAS;
    const int2 i = floor_to_int(p);
    const float4 wx = cubic_weights(p.x - convert_float(i.x));
    const float4 wy = cubic_weights(p.y - convert_float(i.y));
    const int4 columns = clamp(i.x + (int4)(-1, 0, 1, 2), 0, size.x - 1);
    float sum = 0.0f;
    for (int row = 0; row < 4; ++row) {
        global const float* line = channel + clamp(i.y + row - 1, 0, size.y - 1) * size.x;
        sum +=
            wy[row] * dot(wx, (float4)(line[columns.x], line[columns.y], line[columns.z], line[columns.w]));
    }
    return sum;
}

// The source position of a destination texel: the first and the last ones lie on each other.
FN float2 source_position(InImage2D source, int2 size, int2 gid) {
    return convert_float2(gid) / convert_float2(max(size - 1, 1)) * convert_float2(get_image_dim(source) - 1);
}

// The colour of a source for the texel of a destination of the given size: its own one when both have the
// same size, else interpolated. CPU devices combine only items that call nothing.
#define ORVT_SAMPLED_COLOR(name, interpolate)                                                                \
    __attribute__((always_inline)) FN float4 name(InImage2D source, int2 size, int2 gid) {                   \
        if (all(get_image_dim(source) == size))                                                              \
            return read_image(source, gid);                                                                  \
        const float2 p = source_position(source, size, gid);                                                 \
        return interpolate(source, p.x, p.y);                                                                \
    }
ORVT_SAMPLED_COLOR(sampled_color, tex2D_bilinear)
ORVT_SAMPLED_COLOR(bicubic_sampled_color, tex2D_bicubic)
ORVT_SAMPLED_COLOR(smooth_bicubic_sampled_color, tex2D_smooth_bicubic)
ORVT_SAMPLED_COLOR(box_average_sampled_color, tex2D_box_average)
