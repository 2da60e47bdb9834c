#pragma once

#include "gpu/kernels/film_gate.h"
#include "shared/wide.h"

// A gate's pixels are 16-bit RGBA, then the opacity of its perforations.

// The size of the film, and where the gate begins on it.
FN int2 film_size(ORVT_FilmGate view, int2 picture) {
    return view.turned ? picture.yx : picture;
}
FN int2 gate_origin(ORVT_FilmGate view, int2 film) {
    return (film - (int2)(view.shown_width, view.shown_height)) / 2;
}

#define ORVT_LANES
#include "shared/film_places.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/film_places.h"
#undef ORVT_LANES
