#include "processor/OutputBlend.h"

namespace orvitone {

void OutputBlendKernel::work() {
    if (state().output.opacity.mapped() == 1 && m_blendSource.isOpaque())
        return pass();
    TextureDesc desc = get_destination()->get_desc();
    desc.mem_flags = DeviceOnly;
    m_unprocessed = TextureHolder::Make(get_command_queue(), desc);
    m_blendSource.load(m_unprocessed, place().first);
    FilmKernel::work();
    m_unprocessed.reset();
}

void OutputBlendKernel::setup(CommandEncoder& encoder) {
    encoder.add(m_unprocessed, state().output.opacity.mapped());
}

} // namespace orvitone
