#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// The colour head of an enlarger, and toning of shadows, midtones and highlights.
class ColorHeadKernel : public FilmKernel {
public:
    explicit ColorHeadKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_head(queue, "kernel_color_head", wait_until_completed) {}

    void work() override;

private:
    WideFunction m_head;
};

} // namespace orvitone
