/*
 * Reads the installed film profiles and print media into a catalogue, groups the films by their
 * tags and answers questions about ids, captions and groups from it. A reload builds the new
 * catalogue aside and then swaps the shared pointer, so a reader that has loaded the old one keeps
 * a complete view until it lets go. A method that looks more than once therefore loads the pointer
 * once and works on that.
 */
#include "presets/CoreAssetsManager.h"

#include "app/CommandKeys.h"
#include "app/Host.h"
#include "app/Log.h"

#include <algorithm>

using orvitone::platform::ProfileDescriptor;

namespace {
constexpr LogCategory category = LogCategory::CoreAssets;

/// Null for a film that is listed among all films only.
const char* filmTypeOf(const std::string& tags) {
    const auto has = [&](const char* word) { return tags.find(word) != std::string::npos; };
    const bool blackAndWhite = has("bw");
    // The first match wins, so the order decides for films with several tags: "bw negative" falls
    // through to Black & White, while "bw movie" is already a Motion Picture and "bw instant"
    // doesn't get as far as Instant.
    if (has("negative") && !blackAndWhite)
        return "Color Negative";
    if (has("movie"))
        return "Motion Picture";
    if (has("slide") && !blackAndWhite)
        return "Color Positive";
    if (blackAndWhite)
        return "Black & White";
    if (has("instant"))
        return "Instant";
    if (has("exotic"))
        return "Exotic";
    if (has("cross"))
        return "Cross";
    return nullptr;
}

// Keeps the order of the ids. A profile that can't be read is logged and left out, so the result
// may be shorter than the list.
std::vector<ProfileDescriptor> readFilmProfiles(const std::vector<std::string>& ids) {
    std::vector<ProfileDescriptor> profiles;
    for (const std::string& id : ids)
        if (auto profile = orvitone::filmProfileStorage().get(id))
            profiles.push_back(std::move(*profile));
        else
            Logger::log(LogLevel::Error, category, "Film profile can't be initialized:", id);
    return profiles;
}

void reloadOutputMedia() {
    const auto ids = orvitone::printProfileStorage().list();
    // Without print profiles the list that is in place stays.
    if (ids.empty())
        return;
    // Starting from the built-in list, not the present one, keeps the rows of an earlier reload
    // from piling up.
    auto media = orvitone::outputMediaBuiltinList();
    for (const std::string& id : ids)
        if (const auto profile = orvitone::printProfileStorage().get(id))
            addPrintProfileRow(media, *profile);
    orvitone::setOutputMediaList(std::move(media));
}

/// One text of the first item whose other text is the wanted one; empty if there is none.
template <class Item>
std::string lookUp(const std::vector<Item>& items, std::string Item::*key, const std::string& wanted,
                   std::string Item::*result) {
    const auto found = std::ranges::find(items, wanted, key);
    return found == items.end() ? std::string() : (*found).*result;
}
} // namespace

CoreAssetsManager& CoreAssetsManager::instance() {
    static CoreAssetsManager manager;
    return manager;
}

void CoreAssetsManager::reload() {
    auto catalogue = std::make_shared<Catalogue>();
    if (const auto ids = orvitone::filmProfileStorage().list(); ids.empty()) {
        Logger::log(LogLevel::Error, category, "Film profiles not found");
        // The groups carry over but the profiles stay empty: hasFilmProfiles then answers false
        // while profilesOfGroup still offers the earlier films.
        catalogue->groups = m_catalogue.load()->groups;
    } else {
        catalogue->state.filmProfiles = readFilmProfiles(ids);
        for (const ProfileDescriptor& profile : catalogue->state.filmProfiles) {
            const Choice film{profile.id, QString::fromStdString(profile.caption)};
            if (const char* const type = filmTypeOf(profile.tags))
                catalogue->groups[type].push_back(film);
            catalogue->groups[allFilms].push_back(film);
        }
    }
    reloadOutputMedia();
    catalogue->state.outputMedia = *orvitone::outputMediaList();
    // Must precede the command and the publication, so that whoever reacts to them by asking this
    // manager gets the new data.
    m_catalogue = catalogue;

    host().execute(ck::global::ReinitReloadedProfiles);
    stateSubject.publish(catalogue->state);
}

bool CoreAssetsManager::hasFilmProfiles() const {
    return !m_catalogue.load()->state.filmProfiles.empty();
}

Choices CoreAssetsManager::profilesOfGroup(const std::string& filmType) const {
    const auto catalogue = m_catalogue.load();
    const auto group = catalogue->groups.find(filmType);
    return group == catalogue->groups.end() ? Choices() : group->second;
}

std::string CoreAssetsManager::filmTypeOfProfile(const std::string& id) const {
    const auto catalogue = m_catalogue.load();
    // Typed films are in allFilms as well, so that group has to be skipped. A film without a type
    // is in no other group and ends at the log line.
    for (const auto& [type, films] : catalogue->groups)
        if (type != allFilms && std::ranges::find(films, id, &Choice::id) != films.end())
            return type;
    Logger::log(LogLevel::Debug, category, "Could not find film type for profile id:", id);
    return {};
}

std::string CoreAssetsManager::filmProfileCaption(const std::string& id) const {
    // The temporary pointer keeps the catalogue alive until the expression is done, and lookUp
    // returns a copy, so nothing refers into it afterwards.
    return lookUp(m_catalogue.load()->state.filmProfiles, &ProfileDescriptor::id, id,
                  &ProfileDescriptor::caption);
}

std::string CoreAssetsManager::outputMediaCaption(const std::string& id) const {
    using orvitone::OutputMediaLut;
    return lookUp(m_catalogue.load()->state.outputMedia, &OutputMediaLut::id, id, &OutputMediaLut::caption);
}

void CoreAssetsManager::resolveProfilesByCaption(orvitone::State& state, const std::string& film,
                                                 const std::string& print) const {
    using orvitone::OutputMediaLut;
    const auto catalogue = m_catalogue.load();
    // An id that is set stays, whether or not it is installed; an unknown caption leaves it empty.
    if (std::string& id = state.film.profile.id; id.empty())
        id = lookUp(catalogue->state.filmProfiles, &ProfileDescriptor::caption, film, &ProfileDescriptor::id);
    if (std::string& id = state.print_options.print_media.profile.id; id.empty())
        id = lookUp(catalogue->state.outputMedia, &OutputMediaLut::caption, print, &OutputMediaLut::id);
}
