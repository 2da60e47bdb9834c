#include "processor/OutputBlend.h"

namespace orvitone {

void OutputBlendKernel::setup(CommandEncoder& encoder) {
    encoder.set(m_blendSource, 2);
    encoder.set(state().output.opacity.mapped(), 3);
}

} // namespace orvitone
