#pragma once

// Deterministic noise: the look of film grain depends on every bit of it.

#define ORVT_HASH(type)                                                                                      \
    FN type hash(type x) {                                                                                   \
        x += x << 10;                                                                                        \
        x ^= x >> 6;                                                                                         \
        x += x << 3;                                                                                         \
        x ^= x >> 11;                                                                                        \
        x += x << 15;                                                                                        \
        return x;                                                                                            \
    }
ORVT_HASH(uint)
ORVT_HASH(uint16) // of sixteen numbers, each for itself
