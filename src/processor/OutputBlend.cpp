/*
 * Blends the strip's part of the unprocessed picture with the processed one at the chosen opacity.
 */
#include "processor/OutputBlend.h"

namespace orvitone {

void OutputBlendKernel::work() {
    // Even at full opacity, a blend source that isn't opaque still goes through the kernel.
    if (state().output.opacity.mapped() == 1 && m_blendSource.isOpaque())
        return pass();
    const TextureDesc& strip = get_destination()->get_desc();
    m_unprocessed = m_blendSource.read(
        get_command_queue(),
        {place().first, cv::Size(static_cast<int>(strip.width), static_cast<int>(strip.height))});
    FilmKernel::work();
    m_unprocessed.reset();
}

void OutputBlendKernel::setup(CommandEncoder& encoder) {
    encoder.add(m_unprocessed, state().output.opacity.mapped());
}

} // namespace orvitone
