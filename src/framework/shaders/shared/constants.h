/*
 * Gives shaders three sets of channel weights, the sRGB exponent and the white that Lab is
 * measured against.
 */
#pragma once

constant float3 kORVT_Y_YUV_factor = (float3)(0.2125f, 0.7154f, 0.0721f);
constant float3 kORVT_Y_YCbCr_factor = (float3)(0.299f, 0.587f, 0.114f);
constant float3 kORVT_Y_mean_factor = (float3)(0.3333f, 0.3333f, 0.3333f);

constant float kORVT_RGB2SRGB_Gamma = 2.4f;

constant float kORVT_Cielab_X = 95.047f;
constant float kORVT_Cielab_Y = 100.000f;
constant float kORVT_Cielab_Z = 108.883f;
