#include "shared/wide.h"

// The mean of a texel of the film's grain and its neighbours. Two noises are added up at a time.
FN float4 mean_grain(const global uint* grain, int stride, int2 size, int2 at) {
    uint even = 0, odd = 0;
    for (int j = -1; j <= 1; ++j) {
        const global uint* row = grain + (size_t)clamp(at.y + j, 0, size.y - 1) * stride;
        for (int i = -1; i <= 1; ++i) {
            const uint word = row[clamp(at.x + i, 0, size.x - 1)];
            even += word & 0xff00ff;
            odd += word >> 8 & 0xff00ff;
        }
    }
    const uint4 sums = (uint4)(even & 0xffff, odd & 0xffff, even >> 16, odd >> 16);
    return convert_float4(sums) / (9 * 25.5f) - 5.0f;
}

#define ORVT_LANES
#include "shared/grain.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/grain.h"
#undef ORVT_LANES
