#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// The unsteadiness of film in a gate: the whole frame scaled, turned and shifted.
class GateWeaveKernel : public FilmKernel {
public:
    explicit GateWeaveKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_gate_weave", state, wait_until_completed) {}

    using FilmKernel::process;
    void process() override;
};

} // namespace orvitone
