#pragma once

#include "processor/Glow.h"

namespace orvitone {

/// The red glow around lights, which the back of the film reflects.
class HalationKernel : public LightKernel {
public:
    explicit HalationKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : LightKernel(queue, state, wait_until_completed) {}

    std::size_t memory(std::size_t) const override;
    void work() override { lay_light(light(), {}); }

private:
    ReducedCopy make_copy() const override;
    /// Has in alpha how much of it a pixel takes.
    PictureBuffer make_light(const PictureBuffer& copy) const override;
    float radius(int lightHeight) const;
};

} // namespace orvitone
