#pragma once

#include "shared/color_spaces.h"
#include "shared/lib.h"
#include "shared/planes.h"

// Kernels with heavy maths come in two versions of one text: for one texel an item, and for sixteen, which
// CPU devices run many times faster: their compiler can't combine items that call maths functions. The text
// stands in a header without "#pragma once", and its kernel file includes that with ORVT_LANES empty and 16.

#define ORVT_JOIN_(a, b) a##b
#define ORVT_JOIN(a, b) ORVT_JOIN_(a, b)
#define ORVT_WIDE(name) ORVT_JOIN(name, ORVT_LANES)
#define WideFloat ORVT_WIDE(float)
#define WideInt ORVT_WIDE(int)
#define WideUint ORVT_WIDE(uint)
#define ORVT_LANE_COUNT ((int)(sizeof(WideFloat) / sizeof(float)))

// How far each texel of an item lies from the first one.
FN float wide_lanes(float unused) {
    return 0.0f;
}
FN float16 wide_lanes(float16 unused) {
    return (float16)(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15);
}

// Whether a comparison holds for some texel. Of one value it gives 1, which the built-in any takes for false.
FN bool wide_any(int holds) {
    return holds;
}
FN bool wide_any(int16 holds) {
    return any(holds);
}

// The built-in floor is slow on CPU devices.
#ifdef __has_builtin
#if __has_builtin(__builtin_elementwise_floor)
#define wide_floor(x) __builtin_elementwise_floor(x)
#endif
#endif
#ifndef wide_floor
#define wide_floor(x) floor(x)
#endif

// Between the texels of an item and its components.
FN void split_texels(const global float4* texels, float* color) {
    for (int i = 0; i < 4; ++i)
        color[i] = (*texels)[i];
}
FN void join_texels(global float4* texels, const float* color) {
    *texels = (float4)(color[0], color[1], color[2], color[3]);
}
typedef float16 __attribute__((aligned(16))) FourTexels;
FN void split_texels(const global float4* texels, float16* color) {
    const global FourTexels* four = (const global FourTexels*)texels;
    const float16 a = four[0], b = four[1], c = four[2], d = four[3];
    color[0] = (float16)(a.s048c, b.s048c, c.s048c, d.s048c);
    color[1] = (float16)(a.s159d, b.s159d, c.s159d, d.s159d);
    color[2] = (float16)(a.s26ae, b.s26ae, c.s26ae, d.s26ae);
    color[3] = (float16)(a.s37bf, b.s37bf, c.s37bf, d.s37bf);
}
FN void join_texels(global float4* texels, const float16* color) {
    global FourTexels* four = (global FourTexels*)texels;
    const float16 r = color[0], g = color[1], b = color[2], a = color[3];
#define ORVT_FOUR(i, j, k, l)                                                                                \
    (float16)(r.s##i, g.s##i, b.s##i, a.s##i, r.s##j, g.s##j, b.s##j, a.s##j, r.s##k, g.s##k, b.s##k,        \
              a.s##k, r.s##l, g.s##l, b.s##l, a.s##l)
    four[0] = ORVT_FOUR(0, 1, 2, 3);
    four[1] = ORVT_FOUR(4, 5, 6, 7);
    four[2] = ORVT_FOUR(8, 9, a, b);
    four[3] = ORVT_FOUR(c, d, e, f);
#undef ORVT_FOUR
}

#define ORVT_LANES
#include "shared/wide_math.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/wide_math.h"
#undef ORVT_LANES
