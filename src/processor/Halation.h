#pragma once

#include "processor/Glow.h"

namespace orvitone {

/// The red glow around lights, which the back of the film reflects.
class HalationKernel : public GlowKernel {
public:
    explicit HalationKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GlowKernel(queue, state, wait_until_completed) {}

    using FilmKernel::process;
    void process() override { lay_light(make_light(), {}); }

    /// The spread light of the source at a reduced size, and in alpha how much of it a pixel takes.
    PictureBuffer make_light() const;

private:
    float radius(std::size_t lightHeight) const;
};

} // namespace orvitone
