#pragma once

#include "film/ProfileCache.h"
#include "film/ProfileFile.h"
#include "states/State.h"

#include <filesystem>

namespace orvitone {

/// The profile that a state refers to; null when there is none that can be read.
template <class Profile>
std::shared_ptr<const Profile> findProfile(CommandQueue queue, const states::CLutFile& file) {
    if (file.local_path.empty())
        return nullptr;
    const auto path = std::filesystem::path(file.storage_dir_path) / file.local_path;
    return ProfileCache<Profile>::instance().get(queue, path, file.cache_dir_path, profilePayloadKey());
}

} // namespace orvitone
