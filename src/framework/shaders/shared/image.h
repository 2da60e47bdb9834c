#pragma once

constant sampler_t linear_normalized_sampler =
    CLK_NORMALIZED_COORDS_TRUE | CLK_ADDRESS_MIRRORED_REPEAT | CLK_FILTER_LINEAR;
constant sampler_t nearest_sampler =
    CLK_NORMALIZED_COORDS_FALSE | CLK_ADDRESS_CLAMP_TO_EDGE | CLK_FILTER_NEAREST;

// Kernels declare their images with these macros. A CPU device reaches the texels of a 2D image in its
// memory, several times faster than by the built-in functions: there the program adds a record that tells
// where they lie. Functions take that record, elsewhere the image itself.
#define ORVT_IN_1D(name) read_only image1d_t name
#define ORVT_OUT_1D(name) write_only image1d_t name
#define ORVT_IN_3D(name) read_only image3d_t name
#define ORVT_OUT_3D(name) write_only image3d_t name
#ifdef ORVT_TEXELS_IN_MEMORY
#define ORVT_IN_2D(name) read_only image2d_t name##_image, ORVT_Texels name
#define ORVT_OUT_2D(name) write_only image2d_t name##_image, ORVT_Texels name
#define InImage2D ORVT_Texels
#define OutImage2D ORVT_Texels
#include "shared/texels.h"
#else
#define ORVT_IN_2D(name) read_only image2d_t name
#define ORVT_OUT_2D(name) write_only image2d_t name
#define InImage2D read_only image2d_t
#define OutImage2D write_only image2d_t
FN float4 read_image(read_only image2d_t image, int2 gid) {
    return read_imagef(image, nearest_sampler, gid);
}
FN float4 read_image(read_only image2d_t image, float2 coords) {
    return read_imagef(image, linear_normalized_sampler, coords);
}
FN void write_image(write_only image2d_t image, float4 color, int2 gid) {
    write_imagef(image, gid, color);
}
#endif

// The texel of one work item. The launch is rounded up to whole work groups: a kernel returns at once where
// get_texel_boundary is false.
typedef struct {
    int gid;
    int size;
} Texel1d;
typedef struct {
    int2 gid;
    int2 size;
} Texel2d;
typedef struct {
    int3 gid;
    int3 size;
} Texel3d;

FN Texel1d get_texel(write_only image1d_t image) {
    return (Texel1d){get_global_id(0), get_image_width(image)};
}
FN Texel2d get_texel(OutImage2D image) {
    return (Texel2d){(int2)(get_global_id(0), get_global_id(1)), get_image_dim(image)};
}
FN Texel3d get_texel(write_only image3d_t image) {
    return (Texel3d){(int3)(get_global_id(0), get_global_id(1), get_global_id(2)), get_image_dim(image).xyz};
}

// Work groups have rows even where the image has none: only the first one counts.
FN bool get_texel_boundary(Texel1d tex) {
    return tex.gid < tex.size && get_global_id(1) == 0;
}
FN bool get_texel_boundary(Texel2d tex) {
    return all(tex.gid < tex.size);
}
FN bool get_texel_boundary(Texel3d tex) {
    return all(tex.gid < tex.size);
}

// From 0 at the first texel to 1 at the last.
FN float get_texel_coords(Texel1d tex) {
    return convert_float(tex.gid) / convert_float(tex.size - 1);
}
FN float3 get_texel_coords(Texel3d tex) {
    return convert_float3(tex.gid) / convert_float3(tex.size - 1);
}

// One texel, the nearest one for positions outside.
FN float4 read_image(read_only image1d_t image, int gid) {
    return read_imagef(image, nearest_sampler, gid);
}
FN float4 read_image(read_only image3d_t image, int3 gid) {
    return read_imagef(image, nearest_sampler, (int4)(gid, 0));
}

// Filtered, at coordinates from 0 to 1.
FN float4 read_image(read_only image1d_t image, float x) {
    return read_imagef(image, linear_normalized_sampler, x);
}
FN float4 read_image(read_only image3d_t image, float3 coords) {
    return read_imagef(image, linear_normalized_sampler, (float4)(coords, 0.0f));
}
// One curve for each colour.
FN float4 read_image(read_only image1d_t curves, float4 color) {
    return (float4)(read_image(curves, color.x).x, read_image(curves, color.y).y,
                    read_image(curves, color.z).z, color.w);
}

FN void write_image(write_only image1d_t image, float4 color, int gid) {
    write_imagef(image, gid, color);
}
FN void write_image(write_only image3d_t image, float4 color, int3 gid) {
    write_imagef(image, (int4)(gid, 0), color);
}
