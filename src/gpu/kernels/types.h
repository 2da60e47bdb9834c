// Enumerations and records that the program hands to kernels as they stand: compiled as C++ and as OpenCL C.
#pragma once

typedef enum { ORVT_ADDRESS_CLAMP = 0, ORVT_ADDRESS_BORDER = 1, ORVT_ADDRESS_WRAP = 2 } ORVT_EdgeMode;

typedef enum {
    ORVT_Normal = 0,
    ORVT_Luminosity = 1,
    ORVT_Color = 2,
    ORVT_Mix = 3,
    ORVT_Overlay = 4,
    ORVT_Min = 5,
    ORVT_Max = 6,
    ORVT_Add = 7,
    ORVT_Subtract = 8
} ORVT_BlendingMode;

typedef enum {
    ORVT_Bilinear = 0,
    ORVT_Bicubic = 1,
    ORVT_Smooth_Bicubic = 2,
    ORVT_BoxAverage = 3
} ORVT_InterpolationMode;

typedef enum { ORVT_Forward = 0, ORVT_Inverse = 1, ORVT_None = 2 } ORVT_TransformDirection;

typedef enum { ORVT_log_linear = 0, ORVT_pow_linear = 1 } ORVT_TransformType;

typedef struct {
    unsigned int enabled;
    float base;
    float lin_side_break;
    float lin_side_coeff;
    float lin_side_offset;
    float lin_side_slope;
    float gamma_side_break;
} ORVT_GammaParameters;

typedef struct {
    unsigned int enabled;
    float base;
    float log_side_slope;
    float log_side_offset;
    float lin_side_slope;
    float lin_side_offset;
    float lin_side_break;
    float log_side_break;
    float linear_slope;
    float linear_offset;
    float log2_base;
} ORVT_LogParameters;

typedef struct {
    unsigned int enabled;
    unsigned int size; // levels along each axis
    unsigned int channels;
} ORVT_LutParameters;

// Where a CPU device finds the texels of a 2D image.
typedef struct {
    unsigned long address;
    int width;
    int height;
    unsigned int half_floats; // instead of floats
} ORVT_Texels;
