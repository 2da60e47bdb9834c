#pragma once

#include "gpu/kernels/stream_space.h"

#include <string>

namespace orvitone {

/// A colour stream space: how the pixels of an image are encoded, with the name under which the user knows
/// it. A new record is Rec.709, in which the pipeline works, so that a transform through it changes nothing.
struct StreamSpace : ORVT_StreamSpace {
    StreamSpace();

    std::string id = "rec_709_g22";
    std::string name = "Rec.709";

    /// The look-up tables that `transform_lut` describes: size³ RGBA entries, red fastest, then green, then
    /// blue. They belong to whoever defines the space and live as long as the program.
    const float* forward_lut = nullptr;
    const float* inverse_lut = nullptr;
};

/// Pixels as they come; the space of images that are already in the working encoding.
StreamSpace passThroughSpace();

} // namespace orvitone
