#pragma once

#include "app/Choice.h"
#include "app/Subject.h"
#include "states/Profiles.h"

#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct FilmProfilesState {
    std::vector<orvitone::platform::ProfileDescriptor> filmProfiles; ///< in the order of their store
    orvitone::OutputMedia outputMedia;
};

/// The film profiles and print media that the user has installed. Any thread may ask; reloading and
/// subscribing is for the GUI thread.
class CoreAssetsManager {
public:
    static constexpr const char* allFilms = "All Films";
    /// The groups in which films are offered.
    static constexpr std::array filmTypes{allFilms,         "Color Negative", "Motion Picture",
                                          "Color Positive", "Black & White",  "Instant",
                                          "Exotic",         "Cross"};

    static CoreAssetsManager& instance();

    /// Reads the stores again and tells the subscribers.
    void reload();

    bool hasFilmProfiles() const;
    Choices profilesOfGroup(const std::string& filmType) const;

    // Empty for an id that isn't known.
    std::string filmTypeOfProfile(const std::string& id) const; ///< never `allFilms`
    std::string filmProfileCaption(const std::string& id) const;
    std::string outputMediaCaption(const std::string& id) const;

    /// Gives a state that names no film, or no print medium, the one with that caption.
    void resolveProfilesByCaption(orvitone::State& state, const std::string& film,
                                  const std::string& print) const;

    Subject<FilmProfilesState> stateSubject;

private:
    struct Catalogue {
        FilmProfilesState state;
        std::map<std::string, Choices> groups;
    };

    CoreAssetsManager() = default;

    /// Replaced as a whole, since threads read it during a reload.
    std::atomic<std::shared_ptr<const Catalogue>> m_catalogue = std::make_shared<const Catalogue>();
};
