#include "shared/wide.h"

#define ORVT_LANES
#include "shared/clut_normalize.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/clut_normalize.h"
#undef ORVT_LANES
