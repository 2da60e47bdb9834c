#include "processor/OutputBlend.h"

namespace orvitone {

void OutputBlendKernel::setup(CommandEncoder& encoder) {
    encoder.add(m_blendSource, state().output.opacity.mapped());
}

} // namespace orvitone
