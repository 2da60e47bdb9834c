/*
 * Runs the highlight compression with the settings of the state; the white point is divided by
 * 100, so 250 arrives as 2.5.
 */
#include "processor/FilmCompression.h"

namespace orvitone {

void FilmCompression::work() {
    const states::FilmCompression& options = state().film_compression;
    m_compression.run(CommandEncoder::Size(get_destination()), get_source(), get_destination(),
                      options.impact.mapped(), options.range.mapped(), options.white_point.value / 100,
                      options.color_density.mapped());
}

} // namespace orvitone
