// How a film gate and a vignette lie over a picture. Compiled as C++ and as OpenCL C.
#pragma once

typedef struct {
    int width; // of its pixels in memory
    int height;
    int shown_width; // in pixels of the film
    int shown_height;
    int turned; // the film runs across the picture
} ORVT_FilmGate;

/// Distances are measured in heights of the whole frame, of which the picture shows a region.
typedef struct {
    float centre[2]; // in fractions of the frame
    float start;
    float end;
    float exposure;
    float ratio;
    float opacity;
    float region_origin[2];
    float region_size[2];
} ORVT_Vignette;
