#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Takes the colour out of the fringes that a lens leaves between lights and darkness.
class CAReductionKernel : public FilmKernel {
public:
    explicit CAReductionKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_reduction(queue, "kernel_ca_reduction", wait_until_completed) {}

    using FilmKernel::process;
    void process() override;

private:
    WideFunction m_reduction;
};

} // namespace orvitone
