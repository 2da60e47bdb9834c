#include "processor/FilmSaturation.h"

namespace orvitone {

void FilmSaturationKernel::setup(CommandEncoder& encoder) {
    encoder.set(state().print_options.saturation.mapped(), 2);
}

} // namespace orvitone
