#pragma once

#include "gpu/PictureBuffer.h"
#include "processor/FilmKernel.h"

namespace orvitone {

/// What halation and bloom share: both spread light in a reduced picture, and lay it over the whole one.
class GlowKernel : public FilmKernel {
protected:
    GlowKernel(CommandQueue queue, const State& state, bool wait_until_completed)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_glow(queue, "kernel_glow", wait_until_completed) {}

    /// Brings the source into the destination with the light of one of them or both; an empty one adds
    /// nothing.
    void lay_light(const PictureBuffer& halation, const PictureBuffer& bloom);

private:
    WideFunction m_glow;
};

} // namespace orvitone
