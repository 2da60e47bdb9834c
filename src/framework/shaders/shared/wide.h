#pragma once

#include "shared/color_spaces.h"
#include "shared/lib.h"
#include "shared/picture.h"
#include "shared/planes.h"

// Kernels with heavy maths come in two versions of one text: for one texel an item, and for sixteen, which
// CPU devices run many times faster, as their compiler can't combine items that read images. The text stands
// in a header without "#pragma once", and its kernel file includes that with ORVT_LANES empty and 16.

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

#define ORVT_LANES
#include "shared/wide_math.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/wide_math.h"
#undef ORVT_LANES
