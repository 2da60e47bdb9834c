#include "shared/lib.h"

#include "shared/blend.h"
#include "shared/color_spaces.h"

// An S-curve through -1, 0 and 1 that grows steeper with s, and its inverse.
FN float3 normalized_sigmoid(float3 x, float s) {
    return (2.0f / (1.0f + exp(-x * s)) - 1.0f) / (2.0f / (1.0f + exp(-s)) - 1.0f);
}
FN float3 normalized_inverse_sigmoid(float3 x, float s) {
    const float k = 2.0f / (1.0f + exp(-s)) - 1.0f;
    return -log(1.0f / (clamp(x, -1.0f, 1.0f) * k / 2.0f + 0.5f) - 1.0f) / s;
}

// Below this strength the curves are a straight line and their formulas lose their digits.
#define ORVT_WEAKEST_BOOST 0.0001f

FN float3 boost_contrast(float3 rgb, float pivot, float s) {
    const float3 x = rgb - pivot;
    if (fabs(s) < ORVT_WEAKEST_BOOST)
        return rgb;
    return pivot + (s > 0.0f ? normalized_sigmoid(x, s) : normalized_inverse_sigmoid(x, -s));
}
FN float3 boost_color(float3 yuv, float s) {
    if (fabs(s) < ORVT_WEAKEST_BOOST)
        return yuv;
    const float3 boosted =
        s > 0.0f ? normalized_sigmoid(2.0f * yuv, s) / 2.0f : normalized_inverse_sigmoid(yuv, -s);
    return (float3)(yuv.x, boosted.yz);
}

FN float3 develop(float3 rgb, float gain, float base_line, float gain_color, float color_boost) {
    const float3 contrasted = clamp(boost_contrast(rgb, 0.5f - base_line, 5.0f * gain), 0.0f, 1.0f);
    const float3 relit = blend(rgb, contrasted, ORVT_Luminosity, 1.0f);
    const float3 yuv = ORVTrgb2yuv_n(mix(relit, contrasted, gain_color));
    return ORVTyuv_n2rgb(boost_color(yuv, 5.0f * color_boost + 0.00001f));
}

kernel void kernel_orvitone_source_boost(ORVT_IN_2D(source), ORVT_OUT_2D(destination), float exposure,
                                         float gain, float base_line, float gain_color, float color_boost,
                                         uint developer_enabled) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 c = sampled_color(source, tex.size, tex.gid);
    const float3 rgb = developer_enabled ? develop(c.xyz, gain, base_line, gain_color, color_boost) : c.xyz;
    write_image(destination, (float4)(clamp(rgb * exp2(exposure), 0.0f, 1.0f), c.w), tex.gid);
}
