#pragma once

#include "gpu/kernels/film_gate.h"
#include "shared/blend.h"
#include "shared/lib.h"

// Gives a colour at this position, in pixels, the exposure that it has in the vignette of a picture.
FN float4 vignetted(float4 in, ORVT_Vignette vignette, int2 picture, float2 position) {
    float2 origin = vload2(0, vignette.region_origin), region = vload2(0, vignette.region_size);
    if (any(region <= 0.0f)) {
        origin = 0.0f;
        region = 1.0f;
    }
    const float2 frame = convert_float2(picture) / region;
    const float2 stretch =
        (float2)(frame.x / frame.y * (1.0f + fmax(vignette.ratio, 0.0f)), 1.0f - fmin(vignette.ratio, 0.0f));
    const float2 from_centre = origin + position / frame - vload2(0, vignette.centre);
    const float amount = soft_edge(vignette.start, vignette.end, length(from_centre * stretch));
    const float3 exposed = in.xyz * mix(1.0f, exp2(vignette.exposure), amount);
    return blend(in, (float4)(exposed, in.w), ORVT_Normal, vignette.opacity);
}
