#pragma once

#include "shared/lib.h"

// Planes of floats of one size, one after the other in a buffer. Their rows hold whole groups of 16 pixels.
FN size_t plane_index(int2 size, int plane, int2 gid) {
    return ((size_t)plane * size.y + gid.y) * ((size.x + 15) & ~15) + gid.x;
}
