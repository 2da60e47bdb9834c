#include "gpu/kernels/glow.h"
#include "shared/wide.h"

#define ORVT_LANES
#include "shared/glow.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/glow.h"
#undef ORVT_LANES
