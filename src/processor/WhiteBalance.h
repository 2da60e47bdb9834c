#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Moves the white point along temperature and tint.
class WBKernel : public FilmKernel {
public:
    explicit WBKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_white_balance", state, wait_until_completed) {}

private:
    void setup(CommandEncoder& encoder) override;
};

} // namespace orvitone
