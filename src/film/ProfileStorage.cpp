/*
 * Finds and stores profile descriptors in one SQLite file for each kind of profile, below the user
 * data folder. A row is one revision of a profile: the descriptor as MessagePack, with its id,
 * revision, caption and published mark beside it for the queries. The public methods hold m_lock
 * while they use the connection, which is opened at the first need. For list and get, a store that
 * can't be read is the same as one without profiles.
 */
#include "film/ProfileStorage.h"

#include "app/Paths.h"
#include "film/ProfileJson.h"

#include <cstdlib>

namespace orvitone::platform {
namespace {
/// Testers of new profiles also see those that are not published yet.
bool isTestMode() {
    const char* const mode = std::getenv("ORVITONE_TEST_MODE_PROFILES");
    // A variable that is set but empty counts as off.
    return mode && *mode;
}
} // namespace

std::string storageRootFolder() {
    return userDataDir();
}

std::string ProfileKind::cacheFolder() const {
    return storageRootFolder() + "/" + folder + "/cache";
}

namespace film {

ProfileStorage::ProfileStorage(const ProfileKind& kind, bool readOnly)
    : m_kind(kind)
    , m_readOnly(readOnly) {}

// The caller must hold m_lock; it is not taken here, since a std::mutex can't be locked twice by
// one thread. If opening throws, m_database stays empty and the next call tries again.
SqliteDatabase& ProfileStorage::database() {
    if (!m_database)
        m_database.emplace(storageRootFolder() + "/" + m_kind.folder + "/" + m_kind.database,
                           m_readOnly ? SqliteDatabase::Access::ReadOnly : SqliteDatabase::Access::ReadWrite);
    return *m_database;
}

std::vector<std::string> ProfileStorage::list() {
    const std::lock_guard guard(m_lock);
    try {
        std::vector<std::string> ids;
        // Gives one row for each id. With MAX(revision), SQLite takes the caption from the row of
        // the highest revision, so a renamed profile is sorted by its newest visible name.
        SqliteStatement rows(database(),
                             "SELECT id, caption, MAX(revision) FROM profiles WHERE published = 1 OR ?1 "
                             "GROUP BY id ORDER BY caption",
                             isTestMode());
        while (rows.step())
            ids.push_back(rows.text(0));
        return ids;
    } catch (const SqliteError&) {
        return {};
    }
}

std::expected<ProfileDescriptor, Error> ProfileStorage::get(const std::string& id, int revision) {
    const std::lock_guard guard(m_lock);
    try {
        // AND binds tighter than OR, so the published test applies only when no revision is given.
        // With revisions 1 and 2 published and 3 not, -1 finds 2 outside test mode, while asking
        // for 3 finds 3.
        SqliteStatement row(database(),
                            "SELECT descriptor FROM profiles "
                            "WHERE id = ?1 AND (revision = ?2 OR ?2 = -1 AND (published = 1 OR ?3)) "
                            "ORDER BY revision DESC LIMIT 1",
                            id, revision, isTestMode());
        if (row.step())
            return nlohmann::json::from_msgpack(row.blob(0)).get<ProfileDescriptor>();
    } catch (const std::exception&) {
        // A store or a descriptor that can't be read holds no such profile.
    }
    return std::unexpected(
        Error(ErrorCode::notFound, std::string(m_kind.caption) + " profile has not been found..."));
}

Error ProfileStorage::put(const std::vector<ProfileDescriptor>& profiles) {
    if (m_readOnly)
        return Error(ErrorCode::unreadableContent, "Profile db is read only");
    const std::lock_guard guard(m_lock);
    try {
        // Covers the creation of the table as well as the rows. An error on the way leaves the
        // block before the commit.
        SqliteTransaction transaction(database());
        database().exec("CREATE TABLE IF NOT EXISTS profiles(id TEXT NOT NULL, revision INTEGER NOT NULL, "
                        "published INTEGER NOT NULL, caption TEXT NOT NULL, descriptor BLOB NOT NULL, "
                        "PRIMARY KEY(id, revision))");
        // Rows are written as published, and one with the same id and revision is replaced.
        for (const ProfileDescriptor& profile : profiles)
            SqliteStatement(database(), "INSERT OR REPLACE INTO profiles VALUES(?1, ?2, 1, ?3, ?4)",
                            profile.id, profile.revision, profile.caption,
                            nlohmann::json::to_msgpack(profile))
                .step();
        transaction.commit();
        return {};
    } catch (const SqliteError& error) {
        return Error(ErrorCode::failed, error.what());
    }
}

} // namespace film
} // namespace orvitone::platform
