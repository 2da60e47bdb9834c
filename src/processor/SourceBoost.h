#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Exposure and the "developer": contrast and colour of the source before any film.
class SourceBoost : public FilmKernel {
public:
    explicit SourceBoost(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_source_boost", state, wait_until_completed) {}

private:
    void setup(CommandEncoder& encoder) override;
};

} // namespace orvitone
