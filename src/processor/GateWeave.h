#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// The unsteadiness of film in a gate: the whole frame scaled, turned and shifted.
class GateWeaveKernel : public FilmKernel {
public:
    explicit GateWeaveKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_gate_weave", state, wait_until_completed) {}

    Sight sight() const override { return Sight::Whole; }
    void work() override;
};

} // namespace orvitone
