/*
 * Binds the overscan settings to lists and sliders, with the gates and their shapes read from the
 * gate repository. The choices are gathered once, when the panel is built; after that EditTool
 * shows, writes and resets the values.
 */
#include "ui/tools/OverscanTool.h"

#include "states/Repositories.h"

using orvitone::State;

namespace {
// Works for item types with an id and a caption, and keeps the repository's order.
template <class Item>
Choices choicesOf(const std::vector<Item>& items) {
    Choices choices;
    for (const Item& item : items)
        choices.push_back({item.id, QString::fromStdString(item.caption)});
    return choices;
}

Choices shapes() {
    const auto& gates = orvitone::gateRepository();
    // The gate is that of a default Overscan, and it must be in the repository, since the result
    // of find is used directly.
    return choicesOf(gates.find(orvitone::states::Overscan().id)->shapes);
}
} // namespace

OverscanTool::OverscanTool(StylingCode place)
    : EditTool(place, tr("Overscan"), "Overscan Tool") {
    addSwitch([](State& s) -> bool& { return s.overscan.enabled; });
    addLock(&UIState::Editor::Tools::overscanLocked);
    addList(tr("Gate Type"), choicesOf(orvitone::gateRepository().items),
            [](State& s) -> std::string& { return s.overscan.id; });
    addList(tr("Gate Shape"), shapes(), [](State& s) -> std::string& { return s.overscan.gate_shape_id; });
    addList(tr("Perforation Mode"), {{"0", tr("Negative")}, {"1", tr("Positive")}, {"2", tr("OFF")}},
            [](State& s) -> std::int32_t& { return s.overscan.perforation_mode; });
    addList(tr("Film Orientation"), {{"0", tr("Vertical")}, {"1", tr("Horizontal")}},
            [](State& s) -> std::int32_t& { return s.overscan.film_orientation; });
    column->addSpacing(12);
    // exposure is a bare number without bounds of its own, so they are given here.
    addSlider(tr("Exposure"), [](State& s) -> Adjustable { return {s.overscan.exposure, -2, 2}; });
    addSlider(tr("Scale"), [](State& s) -> Adjustable { return s.overscan.scale; });
    addSlider(
        tr("Lens Zoom"), [](State& s) -> Adjustable { return s.overscan.lens_zoom; }, 100);
    addSlider(tr("Offset X"), [](State& s) -> Adjustable { return s.overscan.offset_x; });
    addSlider(tr("Offset Y"), [](State& s) -> Adjustable { return s.overscan.offset_y; });
    addSlider(tr("Gate Defocus"), [](State& s) -> Adjustable { return s.overscan.gate_defocus; });
}
