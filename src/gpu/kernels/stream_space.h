// How the pixel values of a colour space are encoded. Compiled as C++ and as OpenCL C.
#pragma once

#include "gpu/kernels/types.h"

typedef enum { ORVT_Pass = -1, ORVT_ColorSpace = 0, ORVT_Camera = 30 } ORVT_StreamSpace_Type;

#ifdef __OPENCL_VERSION__
typedef float16 ORVT_Matrix4x4;
#else
typedef struct {
    float rows[4][4];
} ORVT_Matrix4x4;
#endif

typedef struct {
    ORVT_GammaParameters gamma;
    ORVT_LogParameters log;
} ORVT_StreamSpace_Params;

// Packed because the device would align the matrices to 64 bytes.
typedef struct __attribute__((packed)) {
    unsigned int is_identity;
    ORVT_Matrix4x4 cs_forward_matrix;
    ORVT_Matrix4x4 cs_inverse_matrix;
    ORVT_StreamSpace_Params cs_params;
} ORVT_StreamSpace_TransformFunc;

typedef struct {
    unsigned int is_identity;
    ORVT_LutParameters forward;
    ORVT_LutParameters inverse;
} ORVT_StreamSpace_TransformLut;

typedef struct __attribute__((packed)) {
    ORVT_StreamSpace_Type type;
    unsigned int expandable;
    ORVT_StreamSpace_TransformFunc transform_func;
    ORVT_StreamSpace_TransformLut transform_lut;
} ORVT_StreamSpace;
