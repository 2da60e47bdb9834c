#pragma once

#include "app/Sqlite.h"
#include "catalog/BlobStore.h"
#include "edit/EditSettings.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <opencv2/core.hpp>
#include <optional>
#include <string>
#include <vector>

/// An image as lists show it: an entry of the catalog, or a slot of a project, which shows its entry's
/// values.
struct ProjectEntryRow {
    std::string entry_id;
    std::string project_entry_id; ///< of the slot; empty for an entry
    std::string path;
    std::string filename;
    std::int32_t rating = 0;      ///< 0 to 5
    std::int32_t color_label = 0; ///< 0 to 7
    bool flagged = false;
    std::int64_t updated_at = 0; ///< like all times here in seconds since 1970

    bool operator==(const ProjectEntryRow&) const = default;
};

/// All that is stored of an image file.
struct CatalogEntry : ProjectEntryRow {
    std::string directory;
    std::int64_t file_size = 0;        ///< when the entry was added, or found to have another file
    std::int64_t file_modified_at = 0; ///< likewise; in seconds since 1601
    std::string edit_blob_id;          ///< like the others empty when there is none
    std::string preview1_blob_id;
    std::string preview2_blob_id;
    std::int64_t created_at = 0;
};

/// A named copy of an image's edits.
struct CatalogSnapshot {
    std::string id;
    std::string entry_id;
    std::string name;
    std::int64_t created_at = 0;
};

struct ProjectListItem {
    std::string id;
    std::string name;
    std::string description;
    std::int32_t entry_count = 0;
    std::int64_t updated_at = 0;
};

struct CatalogProject : ProjectListItem {
    std::string cover_blob_id;
    std::int32_t sort_order = 0;
    std::int64_t created_at = 0;
};

/// Edits to be saved: of an entry or, if it is named, of a project's slot.
struct EditsToSave {
    std::string entryId;
    std::string slotId;
    const EditSettings& settings;
};

struct PreviewOptions {
    std::int32_t maxSide = 2048;
    std::int32_t quality = 85;
};

struct CatalogStats {
    std::int32_t entryCount = 0;
    std::int32_t projectCount = 0;
    std::int32_t snapshotCount = 0;
    std::int64_t databaseBytes = 0;
    std::int64_t blobBytes = 0;
};

/// The user's ratings, edits, snapshots, projects and previews. An image file has an entry, known by the
/// exact text of its path; a project holds images in slots with edits and previews of their own.
///
/// Any thread may use it; nobody who reads waits for those who write. Nothing throws: what fails is logged
/// and gives an empty result, and when the catalog could not be opened everything does. What is reported as
/// saved is on disk.
class Catalog {
public:
    explicit Catalog(const std::string& directory);

    bool isOpen() const { return m_database != nullptr; }
    enum class Condition {
        Fine,
        Renewed,  ///< it was damaged: the old one lies beside it, with ".bad" at the end of its name
        ReadOnly, ///< nothing can be saved
        Closed,
    };
    Condition condition() const { return m_condition; }
    /// Tells, on any thread and only once, when a query finds damage; at once if one already has. The next
    /// start renews the catalog.
    void whenDamaged(std::function<void()> tell);
    /// Whether a change could not be saved since this was last asked.
    bool takeRefusedChange() { return m_refusedChange.exchange(false); }
    /// Makes many changes at once, on another thread than the GUI's. False when none is saved, which is known
    /// after one wait for whoever holds the file. What the catalog answers meanwhile may lack them.
    bool changeTogether(const std::function<void()>& changes);
    /// Reads the sizes of all files: slow. Throws.
    CatalogStats stats() const;

    /// The entry's id, also when there is one already.
    std::string addEntry(const std::string& path);
    std::string getOrCreateEntryId(const std::string& path);
    /// The same for many files. Those that could not be added have none.
    std::vector<std::string> getOrCreateEntryIds(const std::vector<std::string>& paths);
    std::optional<CatalogEntry> getEntry(const std::string& entryId) const;
    std::optional<CatalogEntry> findEntryByPath(const std::string& path) const;
    bool setRating(const std::string& entryId, std::int32_t rating);
    /// One rating for each path; 0 for files without an entry.
    std::vector<std::int32_t> ratings(const std::vector<std::string>& paths) const;

    // Saving fails for an id that doesn't exist.
    std::optional<EditSettings> loadEditState(const std::string& entryId) const;
    bool saveEditState(const std::string& entryId, const EditSettings& settings);
    bool clearEditState(const std::string& entryId);
    std::optional<EditSettings> loadProjectEditState(const std::string& slotId) const;
    bool saveProjectEditState(const std::string& slotId, const EditSettings& settings);
    /// Many at once, which is much faster than one by one. Answers for each whether it was saved.
    std::vector<bool> saveEditStates(const std::vector<EditsToSave>& all);
    bool clearProjectEditState(const std::string& slotId);
    // Of a project's slot, or without one of the file.
    std::optional<EditSettings> loadSavedEdits(const std::string& path, const std::string& slotId) const;
    /// Differs whenever the edits do; empty when there are none.
    std::string savedEditsId(const std::string& path, const std::string& slotId) const;

    /// Replaces the entry's snapshot of the same name.
    std::string createSnapshot(const std::string& entryId, const std::string& name,
                               const EditSettings& settings);
    bool deleteSnapshot(const std::string& snapshotId);
    /// Newest first.
    std::vector<CatalogSnapshot> listSnapshots(const std::string& entryId) const;
    std::optional<CatalogSnapshot> getSnapshot(const std::string& snapshotId) const;
    std::optional<EditSettings> loadSnapshotEditState(const std::string& snapshotId) const;

    std::string createProject(const std::string& name);
    bool deleteProject(const std::string& projectId);
    bool renameProject(const std::string& projectId, const std::string& name);
    std::optional<CatalogProject> getProject(const std::string& projectId) const;
    std::vector<ProjectListItem> listProjects() const;

    /// Adds all entries or none, but leaves out unknown ones; returns the new slots' ids.
    std::vector<std::string> addToProject(const std::string& projectId,
                                          const std::vector<std::string>& entryIds, bool copyEdits);
    /// The same with slots of any project, each with its own edits.
    std::vector<std::string> copyToProject(const std::string& projectId,
                                           const std::vector<std::string>& slotIds);
    /// Removes all slots or none.
    bool removeFromProject(const std::string& projectId, const std::vector<std::string>& slotIds);
    std::vector<ProjectEntryRow> listProjectEntries(const std::string& projectId) const;
    std::optional<ProjectEntryRow> getProjectEntry(const std::string& slotId) const;
    std::int32_t countProjectEntries(const std::string& projectId) const;

    // There is room for a second preview, with the index 2. Images have 8 bits a sample.
    bool storePreview(const std::string& entryId, const cv::Mat& image, int index = 1,
                      const PreviewOptions& options = {});
    bool storeProjectPreview(const std::string& slotId, const cv::Mat& image, int index = 1,
                             const PreviewOptions& options = {});
    std::optional<cv::Mat> loadPreview(const std::string& entryId, int index = 1) const;
    std::optional<cv::Mat> loadProjectPreview(const std::string& slotId, int index = 1) const;
    /// Whether the previews of a file and its slots show the file as it is now. They are forgotten when it
    /// has become another one.
    bool arePreviewsOfPresentFile(const std::string& path);
    /// Of a project's slot, or without one of the file: after its edits were replaced.
    bool forgetPreview(const std::string& path, const std::string& slotId);

private:
    /// What it answers; nothing when it fails.
    template <class Work>
    auto attempt(Work work) const;
    /// Runs SQL on a connection that nobody else uses then: what is being read on it elsewhere would hide
    /// later changes.
    template <class Work>
    auto query(Work work) const;
    std::unique_ptr<SqliteDatabase> takeReader() const;
    /// Runs SQL under the lock, which neither file nor image work may hold up.
    template <class Work>
    auto modify(Work work);
    /// Every row, as `read` makes it.
    template <class Record, class... Values>
    std::vector<Record> select(Record (*read)(const SqliteStatement&), std::string_view sql,
                               const Values&... values) const;
    template <class Record, class... Values>
    std::optional<Record> selectFirst(Record (*read)(const SqliteStatement&), std::string_view sql,
                                      const Values&... values) const;
    /// The number of changed rows; nothing when it failed.
    template <class... Values>
    std::optional<int> change(std::string_view sql, const Values&... values);

    /// `sql` gives the edits' id and the entry's.
    std::optional<EditSettings> loadEdits(std::string_view sql, const std::string& id,
                                          const char* missing) const;
    /// The id under which they are stored; empty when that failed.
    std::string putEdits(const std::string& text);
    /// Answers for each whether it is there.
    std::optional<std::vector<bool>> assignEdits(const std::vector<EditsToSave>& all,
                                                 const std::vector<std::string>& blobs);
    /// `select` gives the row for a new slot's id, the project and one of the sources.
    std::vector<std::string> insertSlots(const std::string& projectId,
                                         const std::vector<std::string>& sources, const std::string& select);
    bool savePreview(const std::string& table, const std::string& id, const cv::Mat& image, int index,
                     const PreviewOptions& options);
    std::optional<cv::Mat> readPreview(const std::string& table, const std::string& id, int index) const;

    std::unique_ptr<SqliteDatabase> openDatabase();
    void renew();
    void noteDamage() const;

    const std::string m_databasePath;
    const std::string m_damageMark; ///< a file that is there after damage was found
    const BlobStore m_editStates;
    const BlobStore m_previews;
    std::unique_ptr<SqliteDatabase> m_database; ///< for changes
    std::recursive_mutex m_writeLock;
    SqliteDatabase::Access m_readAccess = SqliteDatabase::Access::ReadOnly;
    mutable std::vector<std::unique_ptr<SqliteDatabase>> m_readers; ///< those in no use
    mutable std::mutex m_readersLock;

    Condition m_condition = Condition::Fine;
    std::atomic<bool> m_refusedChange = false;
    mutable bool m_isDamaged = false;
    std::function<void()> m_tellDamage;
    mutable std::mutex m_damageLock;
};

/// While it lives, what this thread changes can be done another time: it doesn't wait for other programs that
/// hold the catalog, and the user isn't told when it fails.
class PostponableChanges {
public:
    PostponableChanges();
    ~PostponableChanges();
    PostponableChanges(const PostponableChanges&) = delete;
    PostponableChanges& operator=(const PostponableChanges&) = delete;
};

/// The program's catalog, opened when first asked for.
Catalog& catalogInstance();
