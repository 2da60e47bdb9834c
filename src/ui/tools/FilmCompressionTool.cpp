/*
 * Builds a panel of bound controls and leaves showing, writing and resetting to EditTool.
 */
#include "ui/tools/FilmCompressionTool.h"

using orvitone::State;

FilmCompressionTool::FilmCompressionTool(StylingCode place)
    : EditTool(place, tr("Film Compression"), ::toolName::filmCompression) {
    addSwitch([](State& s) -> bool& { return s.film_compression.enabled; });
    addSlider(tr("Impact"), [](State& s) -> Adjustable { return s.film_compression.impact; });
    addSlider(
        tr("White Point"), [](State& s) -> Adjustable { return s.film_compression.white_point; }, 100);
    // The line starts at 50, so a range of 30 and one of 70 draw equally long lines to either
    // side.
    addSlider(
        tr("Tonal Range"), [](State& s) -> Adjustable { return s.film_compression.range; }, 50);
    addSlider(
        tr("Color Density"), [](State& s) -> Adjustable { return s.film_compression.color_density; }, 50);
}
