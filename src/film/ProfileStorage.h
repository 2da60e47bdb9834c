#pragma once

#include "app/Sqlite.h"
#include "gpu/Error.h"

#include <expected>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace orvitone::platform {

/// Where the profiles of one kind lie below the storage root.
struct ProfileKind {
    const char* caption;
    const char* folder;
    const char* database;

    std::string cacheFolder() const;
};
inline constexpr ProfileKind filmProfiles{"Film", "LUTs/film", "film_profiles_1_4.db"};
inline constexpr ProfileKind printProfiles{"Print", "LUTs/print", "print_profiles_1_4.db"};
inline constexpr ProfileKind cameraProfiles{"Camera", "LUTs/camera", "camera_profile_1_4.db"};

/// The folder that every profile's `local_path` starts from.
std::string storageRootFolder();

struct ProfileDescriptor {
    std::string id;
    std::string caption;
    /// Words such as "color negative", by which films are grouped.
    std::string tags;
    std::string local_path;
    int revision = 1;
};

namespace film {
/// The installed profiles of one kind. A store that does not exist yet is looked for again at each call,
/// since the helper program makes it while the application runs. Any thread may call.
class ProfileStorage {
public:
    explicit ProfileStorage(const ProfileKind& kind, bool readOnly = true);

    /// The ids in the order of their captions; empty when there is no store.
    std::vector<std::string> list();

    /// The highest revision unless one is given.
    std::expected<ProfileDescriptor, Error> get(const std::string& id, int revision = -1);

    /// Adds or replaces all of them, or none.
    Error put(const std::vector<ProfileDescriptor>& profiles);

private:
    SqliteDatabase& database();

    const ProfileKind m_kind;
    const bool m_readOnly;
    std::mutex m_lock;
    std::optional<SqliteDatabase> m_database;
};
} // namespace film

namespace print {
using film::ProfileStorage;
}

} // namespace orvitone::platform
