/*
 * Converts colours between encoded sRGB, XYZ, CIELAB and an analogue YUV. Lab is reached from sRGB
 * through linear light and XYZ. The way back takes the same steps in reverse and ends in a clamp
 * to 0..1, so a Lab colour that RGB can't show comes back changed. YUV is computed from the values
 * as given, without linearising them.
 */
#pragma once

#include "shared/math.h"

// sRGB. The slope and the ends of its linear part stay whatever the exponent.
FN float3 srgb2rgb_transform_r3(float3 rgb, float exponent) {
    // Each channel picks its branch by itself. 0.04045 is still on the linear side and gives about
    // 0.0031, where the linear part of the inverse ends.
    return rgb > 0.04045f ? curve_pow((rgb + 0.055f) / 1.055f, exponent) : rgb / 12.92f;
}
FN float3 rgb2srgb_transform_r3(float3 rgb, float exponent) {
    return rgb > 0.0031308f ? 1.055f * curve_pow(rgb, 1.0f / exponent) - 0.055f : 12.92f * rgb;
}

FN float3 ORVTsrgb2rgb(float3 rgb) {
    return srgb2rgb_transform_r3(rgb, kORVT_RGB2SRGB_Gamma);
}
FN float3 ORVTrgb2srgb(float3 rgb) {
    return rgb2srgb_transform_r3(rgb, kORVT_RGB2SRGB_Gamma);
}

// XYZ, in which white has a Y of 100.
FN float3x3 rgb_2_XYZ_matrix(void) {
    return make_float3x3((float3)(41.24f, 35.76f, 18.05f), (float3)(21.26f, 71.52f, 7.22f),
                         (float3)(1.93f, 11.92f, 95.05f));
}
FN float3x3 XYZ_2_rgb_matrix(void) {
    return make_float3x3((float3)(3.2406f, -1.5372f, -0.4986f), (float3)(-0.9689f, 1.8758f, 0.0415f),
                         (float3)(0.0557f, -0.2040f, 1.0570f));
}
FN float3 ORVTrgb_2_XYZ(float3 rgb) {
    return matrix3x3_mul(rgb_2_XYZ_matrix(), ORVTsrgb2rgb(rgb));
}
FN float3 ORVTXYZ_2_rgb(float3 xyz) {
    // This matrix expects a white with a Y of 1, hence the division by 100.
    return clamp(ORVTrgb2srgb(matrix3x3_mul(XYZ_2_rgb_matrix(), xyz / 100.0f)), 0.0f, 1.0f);
}

FN float3 ORVTXYZ_2_Lab(float3 xyz) {
    const float3 t = xyz / (float3)(kORVT_Cielab_X, kORVT_Cielab_Y, kORVT_Cielab_Z);
    const float3 f = t > 0.008856f ? curve_pow(t, 1.0f / 3.0f) : 7.787f * t + 16.0f / 116.0f;
    return (float3)(116.0f * f.y - 16.0f, 500.0f * (f.x - f.y), 200.0f * (f.y - f.z));
}
FN float3 ORVTLab_2_XYZ(float3 lab) {
    const float y = (lab.x + 16.0f) / 116.0f;
    const float3 f = (float3)(lab.y / 500.0f + y, y, y - lab.z / 200.0f);
    const float3 cube = f * f * f;
    // The limit is tested on the cube, which is the ratio t of ORVTXYZ_2_Lab, so both directions
    // change branch at the same place.
    return (cube > 0.008856f ? cube : (f - 16.0f / 116.0f) / 7.787f) *
           (float3)(kORVT_Cielab_X, kORVT_Cielab_Y, kORVT_Cielab_Z);
}

FN float3 ORVTrgb2lab(float3 rgb) {
    return ORVTXYZ_2_Lab(ORVTrgb_2_XYZ(rgb));
}
FN float3 ORVTlab2rgb(float3 lab) {
    return ORVTXYZ_2_rgb(ORVTLab_2_XYZ(lab));
}

// The analogue YUV of BT.601.
FN float3 ORVTrgb2yuv_n(float3 c) {
    // The weights of the second and third rows add up to practically 0, so greys have no chroma.
    return (float3)(dot(c, (float3)(0.299f, 0.587f, 0.114f)), dot(c, (float3)(-0.14713f, -0.28886f, 0.436f)),
                    dot(c, (float3)(0.615f, -0.51499f, -0.10001f)));
}
FN float3 ORVTyuv_n2rgb(float3 c) {
    return (float3)(c.x + 1.13983f * c.z, c.x - 0.39465f * c.y - 0.58060f * c.z, c.x + 2.03211f * c.y);
}
