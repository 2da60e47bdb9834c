/*
 * Moves a film preset between its file and a PresetEntry, adding the captions of its profiles on
 * writing and using them on reading where the state lacks an id.
 */
#include "presets/PresetEntry.h"

#include "presets/CoreAssetsManager.h"
#include "states/Preset.h"

bool loadPresetEntry(PresetEntry& entry, const std::string& path) {
    auto preset = orvitone::Preset::open(path);
    if (!preset)
        return false;
    // Works on the preset's own state, so it has to come before that is moved out. The entry is
    // first touched afterwards, and its path and category not at all.
    CoreAssetsManager::instance().resolveProfilesByCaption(preset->state, preset->film.caption,
                                                           preset->print.caption);
    entry.state = std::move(preset->state);
    entry.caption = std::move(preset->caption);
    entry.creator = std::move(preset->creator);
    entry.time = std::move(preset->time);
    return true;
}

bool writePresetEntry(const PresetEntry& entry, const std::string& path) {
    const CoreAssetsManager& assets = CoreAssetsManager::instance();
    const orvitone::Preset preset{
        .caption = entry.caption,
        .creator = entry.creator,
        .time = entry.time,
        .image = {},
        .film = {assets.filmProfileCaption(entry.state.film.profile.id)},
        .print = {assets.outputMediaCaption(entry.state.print_options.print_media.profile.id)},
        .state = entry.state,
    };
    // A failed save converts to true, hence the inversion.
    return !preset.save(path);
}
