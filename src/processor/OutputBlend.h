#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Fades the film look in over the unprocessed picture.
class OutputBlendKernel : public FilmKernel {
public:
    OutputBlendKernel(CommandQueue queue, const State& state, TexturePointer blendSource,
                      bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_output_blend", state, wait_until_completed)
        , m_blendSource(std::move(blendSource)) {}

    void set_blend_source(TexturePointer texture) { m_blendSource = std::move(texture); }

private:
    void setup(CommandEncoder& encoder) override;

    TexturePointer m_blendSource;
};

} // namespace orvitone
