/*
 * Passes the black and white points, each divided by 100, ahead of the impact and mode.
 */
#include "processor/FilmExpand.h"

namespace orvitone {

void FilmExpandKernel::setup(CommandEncoder& encoder) {
    const states::Expand& options = state().expand;
    encoder.add(options.blacks.value / 100, options.whites.value / 100, options.value.impact,
                options.value.mode);
}

} // namespace orvitone
