#include "gpu/kernels/fringes.h"
#include "shared/wide.h"

#define ORVT_LANES
#include "shared/fringes.h"
#undef ORVT_LANES
#define ORVT_LANES 16
#include "shared/fringes.h"
#undef ORVT_LANES
