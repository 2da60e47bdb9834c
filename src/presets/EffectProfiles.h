#pragma once

#include "gpu/Error.h"
#include "states/State.h"

#include <cstdint>
#include <expected>
#include <string>
#include <vector>

// Ready-made settings of one effect, which its tool panel offers. They come with the program.

template <class Record>
struct ProfileItem {
    std::string name;
    std::string id;
    Record profile;
};

template <class Record>
struct ProfileList {
    std::int32_t revision = 1;
    std::string name;
    std::string group_name;
    std::string default_id; ///< of the profile that a reset applies; may be empty
    std::vector<ProfileItem<Record>> profiles;

    // Null if there is none.
    const ProfileItem<Record>* findById(const std::string& id) const; ///< the last one with that id
    const ProfileItem<Record>* findByProfile(const Record& profile) const;
};

/// The profiles of film damage, grain, halation or bloom. Any thread may ask.
template <class Record>
class ProfileRepository {
public:
    /// Reads the program's files at the first call.
    static const ProfileRepository& instance();

    /// `folder` has a folder for each effect.
    explicit ProfileRepository(const std::string& folder);

    /// An error when the program came without such profiles.
    const std::expected<ProfileList<Record>, orvitone::Error>& list() const { return m_list; }

private:
    std::expected<ProfileList<Record>, orvitone::Error> m_list;
};
