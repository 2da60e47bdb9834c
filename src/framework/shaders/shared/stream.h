#pragma once

#include "gpu/kernels/types.h"
#include "shared/math.h"

// The transfer functions of colour stream spaces: a straight line below a break and a curve above it. They
// treat all four components alike.

FN float4 apply_log_forward(float4 in, ORVT_LogParameters log) {
    const float4 line = (in - log.linear_offset) / log.linear_slope;
    const float4 curve =
        (exp2((in - log.log_side_offset) * (log.log2_base / log.log_side_slope)) - log.lin_side_offset) /
        log.lin_side_slope;
    return select(curve, line, in < log.log_side_break);
}

FN float4 apply_log_inverse(float4 in, ORVT_LogParameters log) {
    const float4 line = log.linear_slope * in + log.linear_offset;
    const float4 argument = fmax(in * log.lin_side_slope + log.lin_side_offset, FLT_MIN);
    const float4 curve = log2(argument) * (log.log_side_slope / log.log2_base) + log.log_side_offset;
    return select(curve, line, in < log.lin_side_break);
}

FN float4 apply_gamma_forward(float4 in, ORVT_GammaParameters gamma) {
    const float4 curve = gamma.lin_side_slope * curve_pow(in, gamma.base) - gamma.lin_side_offset;
    return select(curve, in * gamma.lin_side_coeff, in < gamma.lin_side_break);
}

FN float4 apply_gamma_inverse(float4 in, ORVT_GammaParameters gamma) {
    const float4 curve = curve_pow((in + gamma.lin_side_offset) / gamma.lin_side_slope, 1.0f / gamma.base);
    return select(curve, in / gamma.lin_side_coeff, in < gamma.gamma_side_break);
}

// Forward decodes the logarithm and applies the gamma; any other direction undoes that.
FN float4 stream_transform(float4 color, ORVT_GammaParameters gamma, ORVT_LogParameters log,
                           ORVT_TransformDirection direction) {
    if (direction == ORVT_Forward) {
        if (log.enabled)
            color = apply_log_forward(color, log);
        if (gamma.enabled)
            color = apply_gamma_forward(color, gamma);
    } else {
        if (gamma.enabled)
            color = apply_gamma_inverse(color, gamma);
        if (log.enabled)
            color = apply_log_inverse(color, log);
    }
    return color;
}
