/*
 * Binds the halation record's controls and leaves profiles, writing and resetting to the base
 * classes. One thing differs: while mask mode is on, matchingProfile reports no match, whatever
 * the other values are.
 */
#include "ui/tools/HalationTool.h"

using orvitone::State;

HalationTool::HalationTool(StylingCode place)
    : ProfileTool(place, tr("Halation"), "Halation Tool", &State::halation_options,
                  "Halation: No profile repo found:") {
    addSwitch([](State& s) -> bool& { return s.halation_options.enabled; });
    addCheckBox(tr("Mask Mode"), [](State& s) -> bool& { return s.halation_options.mask_view.mode; });
    // This slider and the next edit the two ends of one exposure record, each with bounds of its
    // own.
    addSlider(tr("Source Limiter"), [](State& s) -> Adjustable { return s.halation_options.exposure.low; });
    addSlider(tr("Background Gain"), [](State& s) -> Adjustable { return s.halation_options.exposure.high; });
    addSlider(tr("Smoothness"), [](State& s) -> Adjustable { return s.halation_options.smoothness; });
    addSlider(tr("Local Diffusion"),
              [](State& s) -> Adjustable { return s.halation_options.local_diffusion; });
    addSlider(tr("Global Diffusion"),
              [](State& s) -> Adjustable { return s.halation_options.global_diffusion; });
    addSlider(tr("Amplify"), [](State& s) -> Adjustable { return s.halation_options.power; });
    // The line starts at 50, so a hue of 40 draws it from 40 to 50.
    addSlider(
        tr("Hue"), [](State& s) -> Adjustable { return s.halation_options.hue; }, 50);
    addSlider(tr("Blue Comp."), [](State& s) -> Adjustable { return s.halation_options.blue_compensation; });
    addSlider(tr("Impact"), [](State& s) -> Adjustable { return s.halation_options.opacity; });
}

/// While the mask is shown, the user needs the control that hides it.
const HalationTool::Profile* HalationTool::matchingProfile(const orvitone::states::Halation& record) const {
    // nullptr stands for no match, so callers must be ready for it.
    return record.mask_view.mode ? nullptr : ProfileTool::matchingProfile(record);
}
