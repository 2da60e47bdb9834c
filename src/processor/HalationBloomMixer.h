#pragma once

#include "processor/Glow.h"

namespace orvitone {

/// Halation and bloom: both come of the light in the picture, not of each other's.
class HalationBloomMixer : public GlowKernel {
public:
    explicit HalationBloomMixer(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GlowKernel(queue, state, wait_until_completed) {}

    using FilmKernel::process;
    void process() override;

private:
    template <class Stage>
    PictureBuffer light_of() const;
};

} // namespace orvitone
