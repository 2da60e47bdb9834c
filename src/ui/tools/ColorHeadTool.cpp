/*
 * Binds the colour head and toning controls to the print options and adds two couplings to the
 * base. Ganged filter sliders are levelled before the change is written, and toning is switched
 * together with the colour head on each write.
 */
#include "ui/tools/ColorHeadTool.h"

#include <algorithm>

using orvitone::State;

ColorHeadTool::ColorHeadTool(StylingCode place)
    : EditTool(place, tr("Color Head"), "Color Head Tool") {
    addSwitch([](State& s) -> bool& { return s.print_options.color_head.enabled; });
    m_filters = {
        addSlider(tr("Yellow - Blue"),
                  [](State& s) -> Adjustable { return s.print_options.color_head.yellow; }),
        addSlider(tr("Magenta - Green"),
                  [](State& s) -> Adjustable { return s.print_options.color_head.magenta; }),
        addSlider(tr("Cyan - Red"), [](State& s) -> Adjustable { return s.print_options.color_head.cyan; })};
    m_gang =
        addCheckBox(tr("Gang"), [](State& s) -> bool& { return s.print_options.color_head.colors_gang; });
    addSlider(tr("Shadows Tone"), [](State& s) -> Adjustable { return s.print_options.toning.shadows; });
    addSlider(tr("Midtones  Tone"), [](State& s) -> Adjustable { return s.print_options.toning.midtones; });
    addSlider(tr("Highlights Tone"),
              [](State& s) -> Adjustable { return s.print_options.toning.highlights; });
    addSlider(tr("Preserve Exposure"),
              [](State& s) -> Adjustable { return s.print_options.color_head.preserve_exposure; });
    addSlider(tr("Impact"),
              [](State& s) -> Adjustable { return s.print_options.color_head.blending.opacity; });
}

void ColorHeadTool::handleChange(const QWidget* control) {
    const auto moved = std::ranges::find(m_filters, control);
    // With the gang on, a moved filter hands on its value, not its shift: yellow moved to 30 with
    // magenta at 5 gives 30 for all three. Ticking Gang itself moves nothing, as the box isn't in
    // m_filters.
    if (m_gang->isChecked() && moved != m_filters.end())
        for (SliderTextInput* const filter : m_filters)
            filter->setValue((*moved)->value());
    // Must come last, since the write reads the sliders.
    EditTool::handleChange(control);
}

void ColorHeadTool::write(EditSettings& settings, const QWidget* control) {
    EditTool::write(settings, control);
    auto& print = settings.state.print_options;
    // The panel's switch is bound to the colour head only, so toning follows it here.
    print.toning.enabled = print.color_head.enabled;
}
