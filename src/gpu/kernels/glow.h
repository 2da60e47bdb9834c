// How halation and bloom work: the planes of their reduced pictures (see gpu/Planes.h), and the settings with
// which their light is laid over the picture. Compiled as C++ and as OpenCL C.
#pragma once

typedef enum {
    ORVT_HalationLights, // red, green and blue
    ORVT_HalationMask = ORVT_HalationLights + 3,
    ORVT_HalationPlanes = ORVT_HalationMask + 3
} ORVT_HalationPlane;

typedef enum {
    ORVT_BloomLights, // red, green and blue
    ORVT_BloomLuma = ORVT_BloomLights + 3,
    ORVT_BloomSurroundings,
    ORVT_BloomEdges,
    ORVT_BloomPlanes = ORVT_BloomEdges + 3
} ORVT_BloomPlane;

typedef struct {
    float impact;
    float scattering;
    float scattering_amp;
    float defringe;
} ORVT_HalationGlow;

typedef struct {
    float impact;
    float lights_mask_level;
    float saturation;
} ORVT_BloomGlow;
