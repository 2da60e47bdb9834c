#include "gpu/kernels/glow.h"
#include "shared/wide.h"

#define ORVT_LANES
#include "shared/halation.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/halation.h"
#undef ORVT_LANES
