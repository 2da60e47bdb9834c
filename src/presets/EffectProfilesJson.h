#pragma once

#include "presets/EffectProfiles.h"
#include "states/StateJson.h"

// The stored form of effect profiles. A build step writes the files, the program only reads them.

CEREAL_CLASS_VERSION(ProfileItem<orvitone::states::FilmDamage>, 3)
CEREAL_CLASS_VERSION(ProfileItem<orvitone::states::Grain>, 1)
CEREAL_CLASS_VERSION(ProfileItem<orvitone::states::Halation>, 1)
CEREAL_CLASS_VERSION(ProfileItem<orvitone::states::Bloom>, 1)
CEREAL_CLASS_VERSION(ProfileList<orvitone::states::FilmDamage>, 3)
CEREAL_CLASS_VERSION(ProfileList<orvitone::states::Grain>, 1)
CEREAL_CLASS_VERSION(ProfileList<orvitone::states::Halation>, 1)
CEREAL_CLASS_VERSION(ProfileList<orvitone::states::Bloom>, 1)

/// Where an effect's profiles lie: in a folder, under a member of the file that is named like the file
/// itself.
struct EffectFiles {
    const char* folder;
    const char* group;
    std::vector<const char*> prefixes; ///< of the file names; the first file that is there counts

    std::string path(const std::string& root, const char* prefix) const {
        return root + "/" + folder + "/" + prefix + group + ".json";
    }
};

template <class Record>
const EffectFiles effectFiles;
template <>
inline const EffectFiles effectFiles<orvitone::states::FilmDamage>{
    "damage", "dirt", {"index_photo_", "index_"}};
template <>
inline const EffectFiles effectFiles<orvitone::states::Grain>{"grain", "film", {"index_"}};
template <>
inline const EffectFiles effectFiles<orvitone::states::Halation>{"halation", "film", {"index_"}};
template <>
inline const EffectFiles effectFiles<orvitone::states::Bloom>{"bloom", "film", {"index_"}};

#define MEMBER(name) cereal::make_nvp(#name, record.name)

template <class Archive, class Record>
void serialize(Archive& archive, ProfileItem<Record>& record, std::uint32_t) {
    archive(MEMBER(name), MEMBER(id), MEMBER(profile));
}

/// Reads an array so that the items before a damaged one remain.
template <class Record>
struct WholeItems {
    std::vector<ProfileItem<Record>>& all;
};

template <class Archive, class Record>
void serialize(Archive& archive, WholeItems<Record>& items) {
    cereal::size_type count = items.all.size();
    archive(cereal::make_size_tag(count));
    if constexpr (Archive::is_loading::value) {
        for (; count > 0; --count) {
            ProfileItem<Record> item;
            archive(item);
            items.all.push_back(std::move(item));
        }
    } else {
        for (ProfileItem<Record>& item : items.all)
            archive(item);
    }
}

template <class Archive, class Record>
void serialize(Archive& archive, ProfileList<Record>& record, std::uint32_t) {
    WholeItems<Record> items{record.profiles};
    archive(MEMBER(name), MEMBER(group_name), MEMBER(revision), MEMBER(default_id),
            cereal::make_nvp("profiles", items));
}

#undef MEMBER
