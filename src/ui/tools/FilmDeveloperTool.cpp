/*
 * Binds the developer's switch and its sliders to the input settings; EditTool does the rest.
 */
#include "ui/tools/FilmDeveloperTool.h"

using orvitone::State;

FilmDeveloperTool::FilmDeveloperTool(StylingCode place)
    : EditTool(place, tr("Film Developer"), ::toolName::filmDeveloper) {
    addSwitch([](State& s) -> bool& { return s.input.developer.enabled; });
    addSlider(tr("Contrast Boost"), [](State& s) -> Adjustable { return s.input.developer.contrast; });
    addSlider(tr("Gamma Correction"), [](State& s) -> Adjustable { return s.input.developer.midtone_point; });
    // The line starts at 100, so a separation of 80 draws it from 80 to 100.
    addSlider(
        tr("Color Separation"), [](State& s) -> Adjustable { return s.input.developer.color_contrast; }, 100);
    addSlider(tr("Color Boost"), [](State& s) -> Adjustable { return s.input.developer.color_boost; });
}
