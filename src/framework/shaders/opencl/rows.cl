#include "shared/lib.h"

// Between strips and the picture that they are rows of.

kernel void kernel_copy_rows(ORVT_IN_2D(source), ORVT_OUT_2D(destination), int from, int to, int count) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (gid.x < get_image_width(destination) && gid.y < count)
        write_image(destination, read_image(source, gid + (int2)(0, from)), gid + (int2)(0, to));
}

// Pixels of the host: BGR with 1 or 2 bytes a value, or RGBA floats. `pitch` is the length of a row in bytes.

kernel void kernel_load_pixels(const global uchar* pixels, uint pitch, int value_bytes, ORVT_OUT_2D(strip),
                               int first) {
    const Texel2d tex = get_texel(strip);
    if (!get_texel_boundary(tex))
        return;
    const global uchar* row = pixels + (size_t)(tex.gid.y + first) * pitch;
    const int blue = 3 * tex.gid.x;
    float4 color = 1.0f;
    if (value_bytes == 1) {
        color.xyz = (float3)(row[blue + 2], row[blue + 1], row[blue]) * (1.0f / 255.0f);
    } else if (value_bytes == 2) {
        const global ushort* values = (const global ushort*)row;
        color.xyz = (float3)(values[blue + 2], values[blue + 1], values[blue]) * (1.0f / 65535.0f);
    } else {
        color = ((const global float4*)row)[tex.gid.x];
    }
    write_image(strip, color, tex.gid);
}

kernel void kernel_store_pixels(ORVT_IN_2D(strip), int from, int count, global uchar* pixels, uint pitch,
                                int value_bytes, int first) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (gid.x >= get_image_width(strip) || gid.y >= count)
        return;
    const float4 color = read_image(strip, gid + (int2)(0, from));
    global uchar* row = pixels + (size_t)(gid.y + first) * pitch;
    const int blue = 3 * gid.x;
    if (value_bytes == 1) {
        const uchar3 value = convert_uchar3_sat_rte(color.zyx * 255.0f);
        for (int i = 0; i < 3; ++i)
            row[blue + i] = value[i];
    } else if (value_bytes == 2) {
        const ushort3 value = convert_ushort3_sat_rte(color.zyx * 65535.0f);
        for (int i = 0; i < 3; ++i)
            ((global ushort*)row)[blue + i] = value[i];
    } else {
        ((global float4*)row)[gid.x] = color;
    }
}

// Fills those texels of a smaller copy for which the first row of the picture lies from `rows.x` to `rows.y`.
// The strip begins at the row `first`, the launch at the row `start` of the copy.

kernel void kernel_sample_rows(ORVT_IN_2D(strip), int2 picture, int first, int2 rows, ORVT_OUT_2D(copy),
                               int start) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1) + start);
    const int2 size = get_image_dim(copy);
    if (any(gid >= size))
        return;
    float2 p = convert_float2(gid);
    if (any(size != picture))
        p = p / convert_float2(max(size - 1, 1)) * convert_float2(picture - 1) - ORVT_SAMPLE_BIAS;
    const int row = max(floor_to_int(p).y, 0);
    if (row >= rows.x && row < rows.y)
        write_image(copy, bilinear(strip, p, first), gid);
}

kernel void kernel_average_rows(ORVT_IN_2D(strip), int2 picture, int first, int2 rows, ORVT_OUT_2D(copy),
                                int start) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1) + start);
    const int2 size = get_image_dim(copy);
    const int2 from = gid * picture / size, block = max(picture / size, 1);
    if (any(gid >= size) || from.y < rows.x || from.y >= rows.y)
        return;
    float4 color = 0.0f;
    for (int y = 0; y < block.y; ++y)
        for (int x = 0; x < block.x; ++x)
            color += read_image(strip, from + (int2)(x, y - first));
    write_image(copy, color / convert_float(block.x * block.y), gid);
}
