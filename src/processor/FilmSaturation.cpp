/*
 * Gives the kernel the mapped saturation of the print.
 */
#include "processor/FilmSaturation.h"

namespace orvitone {

void FilmSaturationKernel::setup(CommandEncoder& encoder) {
    encoder.add(state().print_options.saturation.mapped());
}

} // namespace orvitone
