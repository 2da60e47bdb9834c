/*
 * Binds the grain record's sliders and two lists, on top of the profile handling in ProfileTool.
 * The reset first puts the image's list choices into the defaults, so that copying the defaults
 * leaves them as they are.
 */
#include "ui/tools/FilmGrainTool.h"

using orvitone::State;

FilmGrainTool::FilmGrainTool(StylingCode place)
    : ProfileTool(place, tr("Film Grain"), "Film Grain Tool", &State::grain_options,
                  "Grain: No profile repo found:") {
    addSwitch([](State& s) -> bool& { return s.grain_options.enabled; });
    column->addSpacing(12);
    addSlider(
        tr("Size"), [](State& s) -> Adjustable { return s.grain_options.scale; }, 1);
    addSlider(tr("Amount"), [](State& s) -> Adjustable { return s.grain_options.amount; });
    // The record's own bounds are reversed.
    addSlider(tr("Resolution"), [](State& s) -> Adjustable {
        return {s.grain_options.resolution_factor.value, 0, 100};
    });
    addSlider(tr("Shadows"), [](State& s) -> Adjustable { return s.grain_options.shadows; });
    addSlider(tr("Midtones"), [](State& s) -> Adjustable { return s.grain_options.midtones; });
    addSlider(tr("Highlights"), [](State& s) -> Adjustable { return s.grain_options.highlights; });
    addSlider(tr("Color"), [](State& s) -> Adjustable { return s.grain_options.color; });
    column->addSpacing(12);
    // A stored number other than 0 or 1 leaves the list empty, and EditTool::write keeps that
    // number while other controls change.
    addList(
        tr("Film Type"), {{"0", tr("Negative")}, {"1", tr("Positive")}},
        [](State& s) -> std::int32_t& { return s.grain_options.resolution_type; }, Unknown::NoEntry);
    addList(
        tr("Mode"), {{"0", tr("Analogue")}, {"1", tr("Noise")}},
        [](State& s) -> std::int32_t& { return s.grain_options.type; }, Unknown::NoEntry);
}

/// The sliders alone.
void FilmGrainTool::reset(EditSettings& settings, EditSettings& defaults) {
    // defaults is a copy made for this reset, so it can be altered: with type 1 in the image and 0
    // by default, copying it back gives 1.
    defaults.state.grain_options.resolution_type = settings.state.grain_options.resolution_type;
    defaults.state.grain_options.type = settings.state.grain_options.type;
    ProfileTool::reset(settings, defaults);
}
