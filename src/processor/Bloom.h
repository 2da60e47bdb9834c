#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// The glow of strong lights into their surroundings.
class FilmBloomKernel : public FilmKernel {
public:
    explicit FilmBloomKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_glowBlender", state, wait_until_completed) {}

    using FilmKernel::process;
    void process() override;

private:
    void setup(CommandEncoder& encoder) override;
    TextureDesc working_size() const;
    TexturePointer make_glow() const;

    TexturePointer m_glow;
};

} // namespace orvitone
