#pragma once

#include "shared/image.h"

// Looks a colour up in a 3D table, between its eight neighbours. Filtered image reads are slow on CPU
// devices: there the program passes the table's entries in a buffer too, elsewhere null. Colours outside 0..1
// get the colour of the table's edge.
FN float4 read_lut3d(read_only image3d_t lut, const global float4* entries, float3 rgb) {
    if (!entries)
        return read_image(lut, clamp(rgb, 0.0f, 1.0f));
    const int n = get_image_width(lut);
    const float3 p = clamp(rgb * (float)n - 0.5f, 0.0f, (float)(n - 1));
    const int3 low = convert_int3(p);
    const float3 f = p - convert_float3(low);
    const int3 step = select((int3)(0), (int3)(1, n, n * n), low < n - 1);
    const global float4* e = entries + (low.z * n + low.y) * n + low.x;
    const global float4* deep = e + step.z;
    const float4 front = mix(mix(e[0], e[step.x], f.x), mix(e[step.y], e[step.y + step.x], f.x), f.y);
    const float4 back =
        mix(mix(deep[0], deep[step.x], f.x), mix(deep[step.y], deep[step.y + step.x], f.x), f.y);
    return mix(front, back, f.z);
}
