#pragma once

#include "shared/math.h"

// How strongly a tone belongs to the band around mu.
FN float get_split_opacity(float luma, float mu, float width) {
    const float d = (luma - mu) / width;
    return exp(-0.5f * d * d);
}
