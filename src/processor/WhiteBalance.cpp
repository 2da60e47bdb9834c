#include "processor/WhiteBalance.h"

namespace orvitone {

void WBKernel::setup(CommandEncoder& encoder) {
    encoder.set(state().input.wb.temperature.mapped(), 2);
    encoder.set(state().input.wb.tint.mapped(), 3);
}

} // namespace orvitone
