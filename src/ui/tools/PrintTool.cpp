/*
 * Builds the panel for State::print_options: a list of print media, the white of the chosen
 * medium, and the exposure and tone of the print. The list starts empty and is filled on each
 * refresh, from the media known at that moment. Whenever its index changes, enableTargetWhite
 * looks the medium up again and turns the Target White slider on or off. A reset leaves the medium
 * and its white alone.
 */
#include "ui/tools/PrintTool.h"

#include "presets/CoreAssetsManager.h"

#include <algorithm>

using orvitone::State;

namespace {
/// Empty while the user has installed no films.
Choices printMedia() {
    Choices choices;
    if (CoreAssetsManager::instance().hasFilmProfiles())
        for (const auto& medium : *orvitone::outputMediaList())
            choices.push_back({medium.id, QString::fromStdString(medium.caption)});
    return choices;
}
} // namespace

PrintTool::PrintTool(StylingCode place)
    : EditTool(place, tr("Print"), "Print Tool") {
    addSwitch([](State& s) -> bool& { return s.print_options.enabled; });
    m_media = addList(
        tr("Profile"), {}, [](State& s) -> std::string& { return s.print_options.print_media.profile.id; },
        Unknown::NoEntry);
    column->addSpacing(12);
    m_targetWhite = addSlider(tr("Target White"), [](State& s) -> Adjustable {
        return {s.print_options.print_media.iso_index, -2, 2};
    });
    addSlider(tr("Exposure"), [](State& s) -> Adjustable { return {s.print_options.exposure, -3, 3}; });
    addSlider(tr("Tonal Contrast"), [](State& s) -> Adjustable { return s.print_options.tonal_contrast; });
    addSlider(tr("Color Density"), [](State& s) -> Adjustable { return s.print_options.color_density; });
    addSlider(tr("Saturation"), [](State& s) -> Adjustable { return s.print_options.saturation; });
    column->addSpacing(6);
    addCheckBox(tr("Analogue Range Limiter"),
                [](State& s) -> bool& { return s.print_options.print_film_emulation; });
    column->addSpacing(4);
    connect(m_media, &ComboBox::currentIndexChanged, this, &PrintTool::enableTargetWhite);
    // The signal reports changes only, so the first state is set by hand.
    enableTargetWhite();
}

/// Only print profiles have one; the built-in media don't.
void PrintTool::enableTargetWhite() {
    const auto media = orvitone::outputMediaList();
    // An id that is not in the list, as when nothing is installed, finds the end and disables the
    // slider.
    const auto chosen = std::ranges::find(*media, m_media->currentId(), &orvitone::OutputMediaLut::id);
    m_targetWhite->setControlsEnabled(chosen != media->end() && chosen->allowsTargetWhite);
}

void PrintTool::refresh(EditSettings& settings) {
    // Done before the base class refreshes, so that it already works with the new choices.
    m_media->setChoices(printMedia()); // more may have been installed
    EditTool::refresh(settings);
}

/// All but the medium and its white.
void PrintTool::reset(EditSettings& settings, EditSettings& defaults) {
    // print_media holds both the profile's id and iso_index, the value behind Target White, so one
    // copy carries both past the reset.
    const auto medium = settings.state.print_options.print_media;
    EditTool::reset(settings, defaults);
    settings.state.print_options.print_media = medium;
}
