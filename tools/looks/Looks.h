#pragma once

#include "presets/EffectProfiles.h"
#include "presets/PresetEntry.h"

#include <string>
#include <vector>

// What the program offers from the start: ready-made effects, and the presets that are made of them.

struct Effects {
    ProfileList<orvitone::states::FilmDamage> damage;
    ProfileList<orvitone::states::Grain> grain;
    ProfileList<orvitone::states::Halation> halation;
    ProfileList<orvitone::states::Bloom> bloom;
};
Effects makeEffects();

struct ShippedPreset {
    /// Never changes: users' favourites name it.
    std::string file;
    PresetEntry entry;
};
std::vector<ShippedPreset> makePresets(const Effects& effects);
