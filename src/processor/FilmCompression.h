#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Compresses highlights as a negative does.
class FilmCompression : public FilmKernel {
public:
    explicit FilmCompression(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_film_compression", state, wait_until_completed) {}

private:
    void setup(CommandEncoder& encoder) override;
};

} // namespace orvitone
