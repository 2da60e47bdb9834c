/*
 * Builds the bloom panel as a list of bound controls and decides how its reset works. Each control
 * gets a lambda that finds its value in the State, and the base classes use it to show, write and
 * reset that value. With a default profile the reset is left to ProfileTool; without one the whole
 * bloom record is copied from the defaults.
 */
#include "ui/tools/BloomTool.h"

using orvitone::State;

BloomTool::BloomTool(StylingCode place)
    : ProfileTool(place, tr("Bloom"), "Bloom Tool", &State::bloom_options, "Bloom: No profile repo found:") {
    addSwitch([](State& s) -> bool& { return s.bloom_options.enabled; });
    addCheckBox(tr("Mask Mode"), [](State& s) -> bool& { return s.bloom_options.mask_view.mode; });
    // The edited number is called upper_value, not value, so the record can't convert to an
    // Adjustable and its parts are given singly.
    addSlider(tr("Highlights"), [](State& s) -> Adjustable {
        auto& thresholds = s.bloom_options.bloom.thresholds;
        return {thresholds.upper_value, thresholds.min, thresholds.max};
    });
    addSlider(tr("Source Limiter"), [](State& s) -> Adjustable { return s.bloom_options.falloff; });
    addSlider(tr("Details"),
              [](State& s) -> Adjustable { return s.bloom_options.edges_mask.details_radius; });
    addSlider(tr("Diffusion"), [](State& s) -> Adjustable { return s.bloom_options.bloom.diffusion_amount; });
    addSlider(tr("Amplify"), [](State& s) -> Adjustable { return s.bloom_options.bloom.brightness_amplify; });
    addSlider(tr("Save Lights"), [](State& s) -> Adjustable { return s.bloom_options.lights_mask_level; });
    addSlider(tr("Saturation"), [](State& s) -> Adjustable { return s.bloom_options.saturation; });
    addSlider(tr("Impact"), [](State& s) -> Adjustable { return s.bloom_options.impact; });
}

/// Of this effect all, also what the panel doesn't show; without a default profile it is off then.
void BloomTool::reset(EditSettings& settings, EditSettings& defaults) {
    if (defaultProfile()) {
        custom = false;
        ProfileTool::reset(settings, defaults);
    } else
        settings.state.bloom_options = defaults.state.bloom_options;
}
