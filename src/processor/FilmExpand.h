#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Stretches the tones between a black and a white point.
class FilmExpandKernel : public FilmKernel {
public:
    explicit FilmExpandKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_film_expand", state, wait_until_completed) {}

private:
    void setup(CommandEncoder& encoder) override;
};

} // namespace orvitone
