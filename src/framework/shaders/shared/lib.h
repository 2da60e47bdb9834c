#pragma once

// What every kernel starts from.

#pragma OPENCL EXTENSION cl_khr_3d_image_writes : enable

// A function of this library; several may share a name.
#define FN static inline __attribute__((overloadable))

#include "gpu/kernels/types.h"
#include "shared/constants.h"
#include "shared/hash_utils.h"
#include "shared/image.h"
#include "shared/math.h"
#include "shared/sampling.h"
