#pragma once

#include "shared/constants.h"

FN float4 to_float4(float3 rgb, float w) {
    return (float4)(rgb, w);
}

// The built-in floor is slow on CPU devices. For values that fit an int.
FN int floor_to_int(float x) {
    const int i = convert_int(x);
    return i - (x < convert_float(i));
}
FN int2 floor_to_int(float2 v) {
    const int2 i = convert_int2(v);
    return i + (v < convert_float2(i));
}

FN float min_component(float3 v) {
    return fmin(fmin(v.x, v.y), v.z);
}
FN float max_component(float3 v) {
    return fmax(fmax(v.x, v.y), v.z);
}

// The power for colour curves: much faster than pow, and 0 stays 0. A negative base gives NaN.
FN float curve_pow(float x, float exponent) {
    return exp2(exponent * log2(x));
}
FN float3 curve_pow(float3 v, float exponent) {
    return exp2(exponent * log2(v));
}
FN float4 curve_pow(float4 v, float exponent) {
    return exp2(exponent * log2(v));
}

// smoothstep, which becomes a hard edge where the two ends don't lie in order.
FN float soft_edge(float low, float high, float x) {
    return low < high ? smoothstep(low, high, x) : step(low, x);
}

// Scale and offset.
FN float3 compress(float3 rgb, float2 compression) {
    return compression.x * rgb + compression.y;
}

FN float lum(float3 rgb) {
    return dot(rgb, kORVT_Y_YCbCr_factor);
}

typedef struct {
    float3 v[3]; // rows
} float3x3;

FN float3x3 make_float3x3(float3 r0, float3 r1, float3 r2) {
    return (float3x3){{r0, r1, r2}};
}
FN float3 matrix3x3_mul(float3x3 m, float3 v) {
    return (float3)(dot(m.v[0], v), dot(m.v[1], v), dot(m.v[2], v));
}

// Between a linear value and the encoding in which a filter works on it.
FN float linear_log(float in, float slope, float offset, ORVT_TransformDirection direction) {
    if (direction == ORVT_None || slope == 0.0f)
        return in;
    return direction == ORVT_Forward ? exp2(in * slope - offset) : (log2(in) + offset) / slope;
}
FN float linear_pow(float in, float slope, float offset, ORVT_TransformDirection direction) {
    if (direction == ORVT_None)
        return in;
    return pow(in, direction == ORVT_Forward ? slope : 1.0f / slope);
}
