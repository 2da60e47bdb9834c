// The planes in which colour fringes are found (see gpu/Planes.h). Compiled as C++ and as OpenCL C.
#pragma once

typedef enum {
    ORVT_FringeLuma,
    ORVT_FringeHighlights,
    ORVT_FringeColors =
        ORVT_FringeHighlights + 3, // the picture, then the colours that its fringes would lose
    ORVT_FringeEdges = ORVT_FringeColors + 3,
    ORVT_FringeLightness = ORVT_FringeEdges + 3,
    ORVT_FringeChroma,                            // red and blue against green
    ORVT_FringeRowChroma = ORVT_FringeChroma + 2, // averaged along rows only
    ORVT_FringePlanes = ORVT_FringeRowChroma + 2
} ORVT_FringePlane;
