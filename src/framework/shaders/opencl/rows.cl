#include "shared/lib.h"

// Between strips and the picture that they are parts of.

kernel void kernel_copy_part(ORVT_IN_2D(source), ORVT_OUT_2D(destination), int2 from, int2 to, int2 size) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (all(gid < size))
        write_image(destination, read_image(source, gid + from), gid + to);
}

// Pixels in a buffer: BGR with 1 or 2 bytes a value, or RGBA floats. `pitch` is the length of a row in bytes.

kernel void kernel_load_pixels(const global uchar* pixels, uint pitch, int value_bytes, ORVT_OUT_2D(strip),
                               int2 first) {
    const Texel2d tex = get_texel(strip);
    if (!get_texel_boundary(tex))
        return;
    const int2 p = tex.gid + first;
    const global uchar* row = pixels + (size_t)p.y * pitch;
    const int blue = 3 * p.x;
    float4 color = 1.0f;
    if (value_bytes == 1) {
        color.xyz = (float3)(row[blue + 2], row[blue + 1], row[blue]) * (1.0f / 255.0f);
    } else if (value_bytes == 2) {
        const global ushort* values = (const global ushort*)row;
        color.xyz = (float3)(values[blue + 2], values[blue + 1], values[blue]) * (1.0f / 65535.0f);
    } else {
        color = ((const global float4*)row)[p.x];
    }
    write_image(strip, color, tex.gid);
}

kernel void kernel_store_pixels(ORVT_IN_2D(strip), int2 from, int2 size, global uchar* pixels, uint pitch,
                                int value_bytes, int2 to) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    if (any(gid >= size))
        return;
    const float4 color = read_image(strip, gid + from);
    const int2 p = gid + to;
    global uchar* row = pixels + (size_t)p.y * pitch;
    const int blue = 3 * p.x;
    if (value_bytes == 1) {
        const uchar3 value = convert_uchar3_sat_rte(color.zyx * 255.0f);
        for (int i = 0; i < 3; ++i)
            row[blue + i] = value[i];
    } else if (value_bytes == 2) {
        const ushort3 value = convert_ushort3_sat_rte(color.zyx * 65535.0f);
        for (int i = 0; i < 3; ++i)
            ((global ushort*)row)[blue + i] = value[i];
    } else {
        ((global float4*)row)[p.x] = color;
    }
}

// Fills those pixels of a smaller copy for which the first pixel of the picture lies in `part`, a corner and
// a size. The strip begins at `first`, the launch at the row `start` of the copy.

FN bool is_in_part(int2 p, int4 part) {
    return all(p >= part.xy) && all(p < part.xy + part.zw);
}

kernel void kernel_sample_part(ORVT_IN_2D(strip), int2 picture, int2 first, int4 part, global float4* copy,
                               int2 size, int start) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1) + start);
    if (any(gid >= size))
        return;
    float2 p = convert_float2(gid);
    if (any(size != picture))
        p = p / convert_float2(max(size - 1, 1)) * convert_float2(picture - 1) - ORVT_SAMPLE_BIAS;
    if (is_in_part(max(floor_to_int(p), 0), part))
        copy[(size_t)gid.y * size.x + gid.x] = bilinear(strip, p, first);
}

kernel void kernel_average_part(ORVT_IN_2D(strip), int2 picture, int2 first, int4 part, global float4* copy,
                                int2 size, int start) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1) + start);
    if (any(gid >= size))
        return;
    const int2 from = gid * picture / size, block = max(picture / size, 1);
    if (!is_in_part(from, part))
        return;
    const int2 corner = from - first;
    float4 color = 0.0f;
    for (int y = 0; y < block.y; ++y)
        for (int x = 0; x < block.x; ++x)
            color += read_image(strip, corner + (int2)(x, y));
    copy[(size_t)gid.y * size.x + gid.x] = color / convert_float(block.x * block.y);
}
