#pragma once

// Deterministic noise: the look of film grain depends on every bit of it.

#define ORVT_HASH(type)                                                                                      \
    FN type hash(type x) {                                                                                   \
        x += x << 10;                                                                                        \
        x ^= x >> 6;                                                                                         \
        x += x << 3;                                                                                         \
        x ^= x >> 11;                                                                                        \
        x += x << 15;                                                                                        \
        return x;                                                                                            \
    }
ORVT_HASH(uint)
ORVT_HASH(uint16) // of sixteen numbers, each for itself
FN uint hash(uint2 v) {
    return hash(v.x ^ hash(v.y));
}
FN uint hash(uint3 v) {
    return hash(v.x ^ hash(v.y) ^ hash(v.z));
}
FN uint hash(uint4 v) {
    return hash(v.x ^ hash(v.y) ^ hash(v.z) ^ hash(v.w));
}

// A number in [0, 1) of the low 23 bits.
FN float float_construct(uint bits) {
    return as_float((bits & 0x007FFFFF) | 0x3F800000) - 1.0f;
}

FN float random(float x) {
    return float_construct(hash(as_uint(x)));
}
FN float random(float2 v) {
    return float_construct(hash(as_uint2(v)));
}
FN float random(float3 v) {
    return float_construct(hash((uint3)(as_uint(v.x), as_uint(v.y), as_uint(v.z))));
}
FN float random(float4 v) {
    return float_construct(hash(as_uint4(v)));
}
