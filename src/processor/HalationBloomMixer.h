#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Halation and bloom: both come of the light in the picture, not of each other's.
class HalationBloomMixer : public FilmKernel {
public:
    explicit HalationBloomMixer(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_halation_bloom_mixer", state, wait_until_completed) {}

    using FilmKernel::process;
    void process() override;

private:
    template <class Stage>
    void run_stage(const State& stageState, const TexturePointer& destination) const;
};

} // namespace orvitone
