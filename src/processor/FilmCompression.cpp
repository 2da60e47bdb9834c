#include "processor/FilmCompression.h"

namespace orvitone {

void FilmCompression::setup(CommandEncoder& encoder) {
    const states::FilmCompression& options = state().film_compression;
    encoder.set(options.impact.mapped(), 2);
    encoder.set(options.range.mapped(), 3);
    encoder.set(options.white_point.value / 100, 4);
    encoder.set(options.color_density.mapped(), 5);
}

} // namespace orvitone
