#pragma once

#include "gpu/kernels/film_gate.h"
#include "processor/FilmKernel.h"

namespace orvitone {

/// The fall-off of a lens: changes the exposure outside an ellipse that is laid out over the whole frame.
class VignetteKernel : public FilmKernel {
public:
    explicit VignetteKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_vignette(queue, "kernel_vignette", wait_until_completed) {}

    void work() override;

private:
    WideFunction m_vignette;
};

/// For a picture that shows this region of the frame.
ORVT_Vignette vignetteOf(const states::Vignette& vignette, const ViewPortHolder& region);

} // namespace orvitone
