/*
 * Binds the expand stage's points and colour mode, extends the base's write and replaces its
 * reset, as the stage holds more than the panel shows.
 */
#include "ui/tools/ExpandTool.h"

using orvitone::State;

ExpandTool::ExpandTool(StylingCode place)
    : EditTool(place, tr("Expand"), "Expand Tool") {
    addSwitch([](State& s) -> bool& { return s.expand.enabled; });
    addSlider(tr("Black Point"), [](State& s) -> Adjustable { return s.expand.blacks; });
    // The line starts at 100, so a white point of 90 draws it from 90 to 100.
    addSlider(
        tr("White Point"), [](State& s) -> Adjustable { return s.expand.whites; }, 100);
    column->addSpacing(12);
    m_mode = addList(tr("Color Mode"), {{"0", tr("Normal")}, {"1", tr("Luma")}},
                     [](State& s) -> std::int32_t& { return s.expand.value.mode; });
}

void ExpandTool::write(EditSettings& settings, const QWidget* control) {
    EditTool::write(settings, control);
    // Choosing a mode also sets impact to 1; slider moves leave impact as it is.
    if (control == m_mode)
        settings.state.expand.value.impact = 1;
}

/// Of this stage all, also what the panel doesn't show; it is off then.
void ExpandTool::reset(EditSettings& settings, EditSettings& defaults) {
    settings.state.expand = defaults.state.expand;
}
