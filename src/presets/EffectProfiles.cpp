/*
 * Loads the ready-made profiles of one effect from a JSON file and finds single ones by id or by
 * value. The shared repository of an effect is built at its first use, reads its file once through
 * readProfiles and keeps either the list or the error until the process ends. The searches return
 * pointers into the list's own vector, which hold as long as that vector isn't changed.
 */
#include "presets/EffectProfiles.h"

#include "app/Files.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "presets/EffectProfilesJson.h"

#include <algorithm>
#include <ranges>

using orvitone::Error;
using orvitone::ErrorCode;

template <class Record>
const ProfileItem<Record>* ProfileList<Record>::findById(const std::string& id) const {
    const auto fromEnd = std::views::reverse(profiles);
    const auto found = std::ranges::find(fromEnd, id, &ProfileItem<Record>::id);
    return found == fromEnd.end() ? nullptr : &*found;
}

template <class Record>
const ProfileItem<Record>* ProfileList<Record>::findByProfile(const Record& profile) const {
    const auto found = std::ranges::find(profiles, profile, &ProfileItem<Record>::profile);
    return found == profiles.end() ? nullptr : &*found;
}

template <class Record>
static std::expected<ProfileList<Record>, Error> readProfiles(const std::string& folder) {
    const EffectFiles& files = effectFiles<Record>;
    // Film damage looks for damage/index_photo_dirt.json and then for damage/index_dirt.json. A
    // file without text counts as absent; a damaged one doesn't, so the next prefix isn't tried
    // after it.
    for (const char* const prefix : files.prefixes) {
        const std::string path = files.path(folder, prefix);
        std::string text = readDocument(path);
        if (text.empty())
            continue;
        ProfileList<Record> list{
            .name = files.folder, .group_name = files.group, .default_id = {}, .profiles = {}};
        try {
            readJson(std::move(text), files.group, list);
        } catch (const std::exception& error) {
            Logger::log(LogLevel::Error, LogCategory::CoreAssets, "Damaged effect profiles:", path,
                        error.what());
        }
        // After an error this holds what was read before it, such as the items ahead of the
        // damaged one.
        return list;
    }
    return std::unexpected(
        Error(ErrorCode::notFound, std::string("Could not find profile repository: ") + files.group));
}

template <class Record>
const ProfileRepository<Record>& ProfileRepository<Record>::instance() {
    static const ProfileRepository repository(resourcesDir() + "/profiles");
    return repository;
}

template <class Record>
ProfileRepository<Record>::ProfileRepository(const std::string& folder)
    : m_list(readProfiles<Record>(folder)) {}

// The template bodies are visible in this source file alone, so a new effect needs a line below,
// or its users don't link.
#define INSTANTIATE(Record)                                                                                  \
    template struct ProfileList<orvitone::states::Record>;                                                   \
    template class ProfileRepository<orvitone::states::Record>;
INSTANTIATE(FilmDamage)
INSTANTIATE(Grain)
INSTANTIATE(Halation)
INSTANTIATE(Bloom)
