#include "processor/OutputBlend.h"

namespace orvitone {

void OutputBlendKernel::work() {
    if (state().output.opacity.mapped() == 1 && m_blendSource.isOpaque())
        return pass();
    m_unprocessed = m_blendSource.read(get_command_queue(), place().first,
                                       static_cast<int>(get_destination()->get_height()));
    FilmKernel::work();
    m_unprocessed.reset();
}

void OutputBlendKernel::setup(CommandEncoder& encoder) {
    encoder.add(m_unprocessed, state().output.opacity.mapped());
}

} // namespace orvitone
