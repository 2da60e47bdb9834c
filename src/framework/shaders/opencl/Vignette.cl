#include "shared/film_gate.h"

#define ORVT_LANES
#include "shared/vignette.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/vignette.h"
#undef ORVT_LANES
