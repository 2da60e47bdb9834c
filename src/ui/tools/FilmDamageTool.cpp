/*
 * Edits the film damage record, which holds a list of damage kinds besides its overall values. The
 * panel makes the same set of controls for each default kind, and patchOf finds the matching entry
 * in the image by id or adds it. Some values without a control are set by setFixedValues, which
 * has to follow every change made here: a write, an applied profile, a reset and a new seed.
 */
#include "ui/tools/FilmDamageTool.h"

#include <algorithm>
#include <random>

using orvitone::State;
using orvitone::states::FilmDamage;
using orvitone::states::PatchState;

namespace {
/// Old edits may lack a kind of damage. It is off then: nobody asked for it.
PatchState& patchOf(FilmDamage& damage, const PatchState& kind) {
    const auto found = std::ranges::find(damage.damage_types, kind.id, &PatchState::id);
    if (found != damage.damage_types.end())
        return *found;
    // Adding may move the vector's storage, so a reference returned earlier must not be kept
    // across a call for another kind.
    damage.damage_types.push_back(kind);
    damage.damage_types.back().enabled = false;
    return damage.damage_types.back();
}

/// What the panel doesn't let the user set.
void setFixedValues(FilmDamage& damage) {
    for (const PatchState& kind : orvitone::states::defaultDamageTypes()) {
        PatchState& patch = patchOf(damage, kind);
        patch.opacity = kind.opacity;
        patch.chromaticity = kind.chromaticity;
    }
    damage.period_jitter = damage.freeze = true;
}
} // namespace

FilmDamageTool::FilmDamageTool(StylingCode place)
    : ProfileTool(place, tr("Film Damage"), ::toolName::filmDamage, &State::film_damage,
                  "Damage: No profile repo found:") {
    addSwitch([](State& s) -> bool& { return s.film_damage.enabled; });
    addLock(&UIState::Editor::Tools::filmDamageLocked);
    for (const PatchState& kind : orvitone::states::defaultDamageTypes()) {
        // Captures the kind, not an entry, because each image has its own list and the entry is
        // looked up anew at every use.
        const auto patch = [kind](State& s) -> PatchState& { return patchOf(s.film_damage, kind); };
        addCheckBox(tr("%1 Enabled").arg(QString::fromStdString(kind.name)),
                    [=](State& s) -> bool& { return patch(s).enabled; });
        addSlider(tr("Amount"), [=](State& s) -> Adjustable { return patch(s).amount; });
        addSlider(tr("Scale"), [=](State& s) -> Adjustable { return patch(s).scale; });
        addSlider(tr("Size Balance"), [=](State& s) -> Adjustable { return patch(s).size_balance; });
        addSlider(tr("White-Black"), [=](State& s) -> Adjustable { return patch(s).negative_balance; });
        column->addSpacing(12);
    }
    addSlider(
        tr("Total Amount"), [](State& s) -> Adjustable { return s.film_damage.total_amount; }, -50);
    addSlider(tr("Global Opacity"), [](State& s) -> Adjustable { return s.film_damage.opacity; });
    addSlider(tr("Global Chromaticity"), [](State& s) -> Adjustable { return s.film_damage.chromaticity; });

    auto* const redraw = new QPushButton(tr("Refresh"));
    bodyLayout->addWidget(redraw);
    connect(redraw, &QPushButton::clicked, this, [this] {
        edit([](EditSettings& settings) {
            // A random 0 becomes 1, so the seed drawn here is never 0.
            settings.state.film_damage.seed = std::max(1U, std::random_device()());
            setFixedValues(settings.state.film_damage);
        });
    });
}

void FilmDamageTool::write(EditSettings& settings, const QWidget* control) {
    ProfileTool::write(settings, control);
    setFixedValues(settings.state.film_damage);
}

void FilmDamageTool::apply(FilmDamage& damage, const Profile& profile) {
    // The profile replaces the whole record, so the image's seed is saved and put back.
    const std::uint32_t seed = damage.seed;
    damage = profile.profile;
    damage.seed = seed;
    setFixedValues(damage);
}

void FilmDamageTool::reset(EditSettings& settings, EditSettings& defaults) {
    FilmDamage& damage = settings.state.film_damage;
    // Saved first, since the base reset may replace the record; damage refers into settings and
    // sees what the base has written.
    const bool enabled = damage.enabled;
    const std::uint32_t seed = damage.seed;
    ProfileTool::reset(settings, defaults);
    // No control is bound to period, so without a default profile it is taken from the defaults
    // here.
    if (!defaultProfile())
        damage.period = defaults.state.film_damage.period;
    damage.enabled = enabled;
    damage.seed = seed;
    setFixedValues(damage);
}
