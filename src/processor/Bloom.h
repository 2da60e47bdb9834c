#pragma once

#include "processor/Glow.h"

namespace orvitone {

/// The glow of strong lights into their surroundings.
class FilmBloomKernel : public GlowKernel {
public:
    explicit FilmBloomKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GlowKernel(queue, state, wait_until_completed) {}

    using FilmKernel::process;
    void process() override { lay_light({}, make_light()); }

    /// The spread light of the source at a reduced size.
    PictureBuffer make_light() const;

private:
    TextureDesc working_size() const;
};

} // namespace orvitone
