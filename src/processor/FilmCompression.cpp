#include "processor/FilmCompression.h"

namespace orvitone {

void FilmCompression::setup(CommandEncoder& encoder) {
    const states::FilmCompression& options = state().film_compression;
    encoder.add(options.impact.mapped(), options.range.mapped(), options.white_point.value / 100,
                options.color_density.mapped());
}

} // namespace orvitone
