#pragma once

constant float3 kORVT_Y_YUV_factor = (float3)(0.2125f, 0.7154f, 0.0721f);
constant float3 kORVT_Y_YCbCr_factor = (float3)(0.299f, 0.587f, 0.114f);
constant float3 kORVT_Y_mean_factor = (float3)(0.3333f, 0.3333f, 0.3333f);

constant float kORVT_Std_Gamma = 2.2f;
constant float kORVT_RGB2SRGB_Gamma = 2.4f;

constant float kORVT_Cielab_X = 95.047f;
constant float kORVT_Cielab_Y = 100.000f;
constant float kORVT_Cielab_Z = 108.883f;

constant float4 kORVT_HSV_K0 = (float4)(0.0f, -1.0f / 3.0f, 2.0f / 3.0f, -1.0f);
constant float4 kORVT_HSV_K1 = (float4)(0.0f, -1.0f / 3.0f, 2.0f / 3.0f, -1.0f);

// Hue ranges in degrees: where a colour starts to count, counts fully, ceases to count fully, ceases to
// count.
constant float4 kORVT_Reds = (float4)(315.0f, 345.0f, 15.0f, 45.0f);
constant float4 kORVT_Yellows = (float4)(15.0f, 45.0f, 75.0f, 105.0f);
constant float4 kORVT_Greens = (float4)(75.0f, 105.0f, 135.0f, 165.0f);
constant float4 kORVT_Cyans = (float4)(135.0f, 165.0f, 195.0f, 225.0f);
constant float4 kORVT_Blues = (float4)(195.0f, 225.0f, 255.0f, 285.0f);
constant float4 kORVT_Magentas = (float4)(255.0f, 285.0f, 315.0f, 345.0f);

constant float kORVT_COLOR_TEMP = 5000.0f;
constant float kORVT_COLOR_TINT = 0.0f;
