#include "shared/film_gate.h"
#include "shared/wide.h"

// The mean of a texel of the film's grain and its neighbours. Two noises are added up at a time.
FN float4 mean_grain(const global uint* grain, int stride, int2 size, int2 at) {
    const int left = clamp(at.x - 1, 0, max(size.x - 3, 0));
    uint3 even = 0, odd = 0;
    for (int j = -1; j <= 1; ++j) {
        const global uint* row = grain + (size_t)clamp(at.y + j, 0, size.y - 1) * stride + left;
        const uint3 words = (uint3)(row[0], row[1], row[2]);
        even += words & 0xff00ff;
        odd += words >> 8 & 0xff00ff;
    }
    const uint2 sums = (uint2)(even.x + even.y + even.z, odd.x + odd.y + odd.z);
    return convert_float4((uint4)(sums & 0xffff, sums >> 16)) / (9 * 25.5f) - 5.0f;
}

#define ORVT_LANES
#include "shared/grain.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/grain.h"
#undef ORVT_LANES
