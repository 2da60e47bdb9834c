/*
 * Blends an overlay colour onto a base colour by a chosen mode. The forms of blend with a single
 * opacity lead to the one with four: there blend_by_mode gets opacity.w, and its result is mixed
 * with the base by opacity.xyz, channel by channel. The luminosity and colour modes go through
 * set_lum, which shifts a colour and lets clip_color bring it back into range.
 */
#pragma once

#include "gpu/kernels/types.h"
#include "shared/math.h"

// Layer blending. The opacity acts twice, on the overlay and on the result: saved looks count on it.

// Brings a colour back into 0..1 and keeps its luminance.
FN float3 clip_color(float3 c) {
    const float l = lum(c);
    const float n = min_component(c);
    const float x = max_component(c);
    if (n < 0.0f)
        c = l > n ? l + (c - l) * l / (l - n) : (float3)(0.0f);
    if (x > 1.0f)
        c = x > l ? l + (c - l) * (1.0f - l) / (x - l) : (float3)(1.0f);
    return c;
}
FN float3 set_lum(float3 c, float l) {
    return clip_color(c + (l - lum(c)));
}

FN float4 blend_normal(float4 base, float4 over) {
    const float rest = base.w * (1.0f - over.w);
    const float a = over.w + rest;
    // When both alphas are 0, the divisor becomes 1 instead of 0 and the result is transparent
    // black.
    const float3 rgb = (over.xyz * over.w + base.xyz * rest) / (a > 0.0f ? a : a + 1.0f);
    return clamp((float4)(rgb, a), 0.0f, 1.0f);
}

FN float4 blend_overlay(float4 base, float4 over) {
    const float3 b = base.xyz, v = over.xyz;
    const float3 outside = v * (1.0f - base.w) + b * (1.0f - over.w);
    const float3 dark = 2.0f * v * b + outside;
    const float3 light = over.w * base.w - 2.0f * (base.w - b) * (over.w - v) + outside;
    // Chosen for each channel. With both alphas 1, an overlay of 0.5 changes nothing: a base of
    // 0.25 gives 2 * 0.5 * 0.25 = 0.25 by dark, and 0.75 gives 1 - 2 * 0.25 * 0.5 = 0.75 by light.
    return (float4)(select(light, dark, 2.0f * b < base.w), 1.0f);
}

FN float4 blend_by_mode(float4 base, float4 overlay, ORVT_BlendingMode mode, float opacity) {
    // The opacity takes the place of the overlay's own alpha, which only Mix, Min and Max still
    // read.
    const float4 over = (float4)(overlay.xyz, opacity);
    switch (mode) {
    case ORVT_Normal:
        return blend_normal(base, over);
    case ORVT_Luminosity:
        return (float4)(mix(base.xyz, set_lum(base.xyz, lum(over.xyz)), opacity), base.w);
    case ORVT_Color:
        return (float4)(mix(base.xyz, set_lum(over.xyz, lum(base.xyz)), opacity), base.w);
    case ORVT_Mix:
        return mix(base, overlay, opacity);
    case ORVT_Overlay:
        return blend_overlay(base, over);
    case ORVT_Min:
        return mix(base, fmin(overlay, base), opacity);
    case ORVT_Max:
        return mix(base, fmax(overlay, base), opacity);
    case ORVT_Add:
        return clamp((float4)(mix(base.xyz, clamp(base.xyz + over.xyz, 0.0f, 1.0f), opacity), 1.0f), 0.0f,
                     1.0f);
    case ORVT_Subtract:
        return clamp((float4)(mix(base.xyz, clamp(base.xyz - over.xyz, 0.0f, 1.0f), opacity), 1.0f), 0.0f,
                     1.0f);
    }
    return over;
}

FN float4 blend(float4 base, float4 overlay, ORVT_BlendingMode mode, float4 opacity) {
    // In normal mode on an opaque base, an opacity of 0.5 gives the overlay a weight of 0.5 * 0.5
    // = 0.25. The last weight is 1, so alpha comes from the mode alone.
    return mix(base, blend_by_mode(base, overlay, mode, opacity.w),
               (float4)(clamp(opacity.xyz, 0.0f, 1.0f), 1.0f));
}
FN float4 blend(float4 base, float4 overlay, ORVT_BlendingMode mode, float opacity) {
    return blend(base, overlay, mode, (float4)(opacity));
}
FN float3 blend(float3 base, float3 overlay, ORVT_BlendingMode mode, float opacity) {
    return blend((float4)(base, 1.0f), (float4)(overlay, 1.0f), mode, opacity).xyz;
}
