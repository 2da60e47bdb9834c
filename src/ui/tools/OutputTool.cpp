/*
 * Builds a panel with one slider, whose line is drawn from 100.
 */
#include "ui/tools/OutputTool.h"

using orvitone::State;

OutputTool::OutputTool(StylingCode place)
    : EditTool(place, tr("Output"), "Output Tool") {
    addSlider(
        tr("Total impact"), [](State& s) -> Adjustable { return s.output.opacity; }, 100);
}
