/*
 * Plugs the bloom into LightKernel: the overrides size the reduced copy and make the light from
 * it, and work() hands that light to lay_light() in one call.
 */
#pragma once

#include "processor/Glow.h"

namespace orvitone {

/// The glow of strong lights into their surroundings.
class FilmBloomKernel : public LightKernel {
public:
    explicit FilmBloomKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : LightKernel(queue, state, wait_until_completed) {}

    std::size_t memory(std::size_t) const override;
    void work() override { lay_light({}, light()); }

private:
    ReducedCopy make_copy() const override;
    PictureBuffer make_light(const PictureBuffer& copy) const override;
};

} // namespace orvitone
