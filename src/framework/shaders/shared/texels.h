#pragma once

#include "gpu/kernels/types.h"

// The functions of 2D images for texels that lie in the device's own memory.

FN int2 get_image_dim(ORVT_Texels image) {
    return (int2)(image.width, image.height);
}
FN int get_image_width(ORVT_Texels image) {
    return image.width;
}

// Between half floats and floats, as not every CPU runtime knows them. What is too large becomes the largest.
FN float4 unpack_half(ushort4 half_floats) {
    const uint4 bits = convert_uint4(half_floats);
    const float4 size = as_float4((bits & 0x7fff) << 13) * 0x1p112f;
    return as_float4(as_uint4(size) | (bits & 0x8000) << 16);
}
FN ushort4 pack_half(float4 color) {
    const uint4 bits = as_uint4(color);
    const uint4 size = as_uint4(fmin(as_float4(bits & 0x7fffffff), 65504.0f) * 0x1p-112f);
    return convert_ushort4((size + 0xfff + (size >> 13 & 1)) >> 13 | (bits >> 16 & 0x8000));
}

// One texel, the nearest one for positions outside.
FN float4 read_image(ORVT_Texels image, int2 gid) {
    const int2 p = clamp(gid, 0, get_image_dim(image) - 1);
    const size_t i = (size_t)p.y * image.width + p.x;
    return image.half_floats ? unpack_half(((const global ushort4*)image.address)[i])
                             : ((const global float4*)image.address)[i];
}

FN float4 bilinear(ORVT_Texels image, float2 p, int2 first);

// As the filtering sampler: outside 0 to 1 the picture goes on mirrored.
FN float4 read_image(ORVT_Texels image, float2 coords) {
    const float2 mirrored = fabs(coords - 2.0f * rint(0.5f * coords));
    return bilinear(image, mirrored * convert_float2(get_image_dim(image)) - 0.5f, (int2)(0));
}

FN void write_image(ORVT_Texels image, float4 color, int2 gid) {
    const size_t i = (size_t)gid.y * image.width + gid.x;
    if (image.half_floats)
        ((global ushort4*)image.address)[i] = pack_half(color);
    else
        ((global float4*)image.address)[i] = color;
}
