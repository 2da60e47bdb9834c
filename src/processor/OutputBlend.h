#pragma once

#include "gpu/PictureRows.h"
#include "processor/FilmKernel.h"

namespace orvitone {

/// Fades the film look in over the unprocessed picture.
class OutputBlendKernel : public FilmKernel {
public:
    OutputBlendKernel(CommandQueue queue, const State& state, PictureRows blendSource,
                      bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_output_blend", state, wait_until_completed)
        , m_blendSource(std::move(blendSource)) {}

    void set_blend_source(PictureRows picture) { m_blendSource = std::move(picture); }
    void work() override;

private:
    void setup(CommandEncoder& encoder) override;

    PictureRows m_blendSource;
    TexturePointer m_unprocessed; ///< its part in this strip
};

} // namespace orvitone
