#include "shared/lib.h"

// Colour look-up tables: 1D (a curve for each colour), 2D (a square of tiles, one for each level of blue) and
// 3D.

kernel void kernel_make1DLut(write_only image1d_t lut, float2 compression) {
    const Texel1d tex = get_texel(lut);
    if (get_texel_boundary(tex))
        write_image(lut, to_float4(compress((float3)(get_texel_coords(tex)), compression), 1.0f), tex.gid);
}

// Runs from 0 to (levels - 1) / levels only, unlike the others.
kernel void kernel_make2DLut(ORVT_OUT_2D(lut), float2 compression, uint clevel) {
    const Texel2d tex = get_texel(lut);
    if (!get_texel_boundary(tex))
        return;
    const int levels = clevel * clevel;
    const int2 tile = tex.gid / levels;
    const int3 color = (int3)(tex.gid - tile * levels, tile.x + tile.y * clevel);
    const float3 rgb = convert_float3(color) / convert_float(levels);
    write_image(lut, to_float4(compress(rgb, compression), 1.0f), tex.gid);
}

kernel void kernel_make3DLut(write_only image3d_t lut, float2 compression) {
    const Texel3d tex = get_texel(lut);
    if (get_texel_boundary(tex))
        write_image(lut, to_float4(compress(get_texel_coords(tex), compression), 1.0f), tex.gid);
}

FN float3 sample_lut(float3 rgb, read_only image1d_t lut) {
    return read_image(lut, (float4)(rgb, 1.0f)).xyz;
}
FN float3 sample_lut(float3 rgb, read_only image3d_t lut) {
    return read_image(lut, rgb).xyz;
}
FN float3 sample_lut(float3 rgb, InImage2D lut) {
    const float size = get_image_width(lut);
    const float tiles = round(cbrt(size));
    const float blue = rgb.z * (tiles * tiles - 1.0f);
    const float2 level = (float2)(floor(blue), ceil(blue));
    const float2 row = floor(level / tiles);
    const float2 column = level - row * tiles;
    // Within a tile 0 and 1 lie on the centres of the first and the last texel.
    const float2 inside = 0.5f / size + (1.0f / tiles - 1.0f / size) * rgb.xy;
    const float4 low = read_image(lut, (float2)(column.x, row.x) / tiles + inside);
    const float4 high = read_image(lut, (float2)(column.y, row.y) / tiles + inside);
    return mix(low, high, blue - level.x).xyz;
}

// Each item looks up the colour that it finds in its own texel of the identity.
#define ORVT_CONVERT_LUT(name, target, source)                                                               \
    kernel void name(ORVT_IN_##target(DLutIdentity), ORVT_OUT_##target(DLutOut), ORVT_IN_##source(DLut)) {   \
        const __typeof__(get_texel(DLutOut)) tex = get_texel(DLutOut);                                       \
        if (get_texel_boundary(tex))                                                                         \
            write_image(DLutOut, to_float4(sample_lut(read_image(DLutIdentity, tex.gid).xyz, DLut), 1.0f),   \
                        tex.gid);                                                                            \
    }
ORVT_CONVERT_LUT(kernel_resample1DLut_to_1DLut, 1D, 1D)
ORVT_CONVERT_LUT(kernel_convert2DLut_to_1DLut, 1D, 2D)
ORVT_CONVERT_LUT(kernel_convert3DLut_to_1DLut, 1D, 3D)
ORVT_CONVERT_LUT(kernel_convert1DLut_to_2DLut, 2D, 1D)
ORVT_CONVERT_LUT(kernel_resample2DLut_to_2DLut, 2D, 2D)
ORVT_CONVERT_LUT(kernel_convert3DLut_to_2DLut, 2D, 3D)
ORVT_CONVERT_LUT(kernel_convert1DLut_to_3DLut, 3D, 1D)
ORVT_CONVERT_LUT(kernel_convert2DLut_to_3DLut, 3D, 2D)
ORVT_CONVERT_LUT(kernel_resample3DLut_to_3DLut, 3D, 3D)
