#include "processor/FilmExpand.h"

namespace orvitone {

void FilmExpandKernel::setup(CommandEncoder& encoder) {
    const states::Expand& options = state().expand;
    encoder.set(options.blacks.value / 100, 2);
    encoder.set(options.whites.value / 100, 3);
    encoder.set(options.value.impact, 4);
    encoder.set(options.value.mode, 5);
}

} // namespace orvitone
