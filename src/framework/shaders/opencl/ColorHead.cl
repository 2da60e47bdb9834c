#include "shared/film_gate.h"
#include "shared/wide.h"

#include "shared/color_spaces.h"
#include "shared/white_balance.h"

// The printer lights of an enlarger: what cyan, magenta and yellow filters take away.
FN float3 filter_lights(float yellow, float magenta, float cyan) {
    const float3 sum = (float3)(226.0f, 52.0f, 21.0f) * cyan + (float3)(28.0f, 231.0f, 28.0f) * magenta +
                       (float3)(6.0f, 28.0f, 227.0f) * yellow;
    return sum / (3.0f * 255.0f);
}

#define ORVT_LANES
#include "shared/color_head.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/color_head.h"
#undef ORVT_LANES
