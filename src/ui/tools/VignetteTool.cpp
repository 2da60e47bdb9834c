/*
 * Binds the vignette's switch and sliders to State::vignette_options. The constructor is all there
 * is: each accessor names one field, and EditTool does the rest.
 */
#include "ui/tools/VignetteTool.h"

using orvitone::State;

VignetteTool::VignetteTool(StylingCode place)
    : EditTool(place, tr("Vignette"), "Vignette Tool") {
    addSwitch([](State& s) -> bool& { return s.vignette_options.enabled; });
    addSlider(tr("Exposure"), [](State& s) -> Adjustable { return s.vignette_options.exposure; });
    // Size and Feather are the two elements of one gradient.
    addSlider(tr("Size"), [](State& s) -> Adjustable { return s.vignette_options.gradient[0]; });
    addSlider(tr("Feather"), [](State& s) -> Adjustable { return s.vignette_options.gradient[1]; });
    addSlider(tr("Aspect Ratio"), [](State& s) -> Adjustable { return s.vignette_options.ratio; });
    // The coordinates are plain numbers, so their limits, -1 to 1, are given here.
    addSlider(tr("Position X"), [](State& s) -> Adjustable {
        return {s.vignette_options.position.coord[0], -1, 1};
    });
    addSlider(tr("Position Y"), [](State& s) -> Adjustable {
        return {s.vignette_options.position.coord[1], -1, 1};
    });
}
