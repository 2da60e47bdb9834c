/*
 * Hands the kernel mapped temperature first, then tint; the order counts.
 */
#include "processor/WhiteBalance.h"

namespace orvitone {

void WBKernel::setup(CommandEncoder& encoder) {
    encoder.add(state().input.wb.temperature.mapped(), state().input.wb.tint.mapped());
}

} // namespace orvitone
