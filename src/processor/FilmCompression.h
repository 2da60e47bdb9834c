/*
 * Gives the film chain a stage that works with a kernel of its own, m_compression, instead of the
 * pass kernel handed to its base class.
 */
#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Compresses highlights as a negative does.
class FilmCompression : public FilmKernel {
public:
    explicit FilmCompression(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_compression(queue, "kernel_film_compression", wait_until_completed) {}

    void work() override;

private:
    WideFunction m_compression;
};

} // namespace orvitone
