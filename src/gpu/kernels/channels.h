// How a filter takes the channels of a texture apart. Compiled as C++ and as OpenCL C.
#pragma once

#include "gpu/kernels/types.h"

/// One channel as a plane of floats.
typedef struct {
    int component; ///< of the texture: 0 red to 3 alpha
    int width;
    int height;
    int start; ///< of the plane in the buffer of all planes

    /// The encoding in which the filter works on it.
    ORVT_TransformType type;
    ORVT_TransformDirection direction;
    float slope;
    float offset;

    /// Its filter weights in the buffer of all weights.
    int first_weight;
    int weights;
} ORVT_Channel;

typedef struct {
    int count;
    ORVT_Channel items[4];
} ORVT_Channels;
