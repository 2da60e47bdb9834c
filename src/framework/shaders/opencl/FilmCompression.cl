#include "shared/wide.h"

#define ORVT_LANES
#include "shared/film_compression.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/film_compression.h"
#undef ORVT_LANES
