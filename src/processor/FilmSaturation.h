/*
 * Declares a stage that keeps the default sight and margin of FilmKernel, so it needs no pixels
 * around its strip.
 */
#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// The saturation of the print.
class FilmSaturationKernel : public FilmKernel {
public:
    explicit FilmSaturationKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_film_saturation", state, wait_until_completed) {}

private:
    void setup(CommandEncoder& encoder) override;
};

} // namespace orvitone
