#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// The red glow around lights, which the back of the film reflects.
class HalationKernel : public FilmKernel {
public:
    explicit HalationKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_layer(queue, "kernel_halation_layer", wait_until_completed) {}

    using FilmKernel::process;
    void process() override;

private:
    /// The reduced picture with its glow, and in alpha how much of that a pixel takes.
    TexturePointer make_light() const;
    void spread(const TexturePointer& glow, const TexturePointer& mask) const;

    WideFunction m_layer;
};

} // namespace orvitone
