#pragma once

#include "gpu/Kernel.h"
#include "gpu/kernels/film_gate.h"
#include "states/Repositories.h"

namespace orvitone {

/// A film gate as far as it is in view, on the device. Its film goes on above and below. Kernels take the
/// pixels, null without a gate, and how they are seen.
struct FilmGate {
    void addTo(CommandEncoder& encoder) const;

    MemoryPointer pixels; ///< 16-bit RGBA, then the perforations as 16-bit opacity; empty without a gate
    ORVT_FilmGate view{};
};

/// The gate for a picture of this size. As in the frames of a film, renders in a row show other variants of
/// its pictures; a static gate always shows the same. Any thread may call.
FilmGate makeFilmGate(CommandQueue queue, const OverscanBundleDefinition& gate,
                      const states::Overscan& overscan, Extent picture);

} // namespace orvitone
