#pragma once

#include "shared/lib.h"

// A picture in a buffer, which CPU devices interpolate much faster than an image. Positions are in its
// pixels; outside, its border goes on.
FN float4 interpolated(const global float4* picture, int2 size, float2 position) {
    const float2 p = clamp(position, 0.0f, convert_float2(size - 1));
    const int2 low = convert_int2(p), high = min(low + 1, size - 1);
    const float2 f = p - convert_float2(low);
    const global float4* top = picture + (size_t)low.y * size.x;
    const global float4* bottom = picture + (size_t)high.y * size.x;
    return mix(mix(top[low.x], top[high.x], f.x), mix(bottom[low.x], bottom[high.x], f.x), f.y);
}
