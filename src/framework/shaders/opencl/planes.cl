#include "shared/wide.h"

#define ORVT_LANES
#include "shared/plane_kernels.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/plane_kernels.h"
#undef ORVT_LANES
