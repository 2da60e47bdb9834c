/*
 * Keeps what is known of images, projects and snapshots in an SQLite database, beside two folders
 * of blobs for edits and previews that its rows refer to by id. Reading goes through select() or
 * query(), with a connection borrowed from a pool; writing goes through change() or modify(), on
 * the one connection m_database under m_writeLock, while the GUI is kept alive. Both end in
 * attempt(), which turns exceptions into empty results and notes damage, so that the next start
 * renews the database. A blob is written before the row that names it, so a failed write leaves
 * the row with its former blob.
 */
#include "catalog/Catalog.h"

#include "app/FilePeek.h"
#include "app/Files.h"
#include "app/GuiWait.h"
#include "app/Hash.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "catalog/CatalogDatabase.h"
#include "catalog/CatalogRescue.h"
#include "edit/DamageSeed.h"
#include "imageio/PreviewImage.h"
#include "presets/EditDocument.h"

#include <QDateTime>
#include <QFileInfo>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <mutex>
#include <opencv2/imgproc.hpp>

namespace fs = std::filesystem;

namespace {
template <class... Values>
void log(LogLevel level, const char* message, const Values&... values) {
    Logger::log(level, LogCategory::Catalog, message, values...);
}

// The columns of a statement stand in the order in which the function for its rows reads them.

std::int32_t number(const SqliteStatement& row, int column) {
    // Narrows to 32 bits, enough for ratings, labels, counts and sort orders. Sizes and times are
    // read with integer() directly.
    return static_cast<std::int32_t>(row.integer(column));
}

std::string firstText(const SqliteStatement& row) {
    return row.text(0);
}

/// The id of stored edits, and that of the entry whose image they are for.
std::pair<std::string, std::string> readEditsId(const SqliteStatement& row) {
    return {row.text(0), row.text(1)};
}

std::int32_t firstNumber(const SqliteStatement& row) {
    return number(row, 0);
}

// Serves selectEntry and selectSlot alike, so both have to begin with the same eight columns. The
// second is the id of the slot, empty for an entry read by itself.
ProjectEntryRow readRow(const SqliteStatement& row) {
    return {row.text(0),    row.text(1),    row.text(2),         row.text(3),
            number(row, 4), number(row, 5), row.integer(6) != 0, row.integer(7)};
}

// Columns 0 to 7 are those of readRow(), so a column added there shifts the numbers from 8 on here
// and the columns of selectEntry.
CatalogEntry readEntry(const SqliteStatement& row) {
    return {readRow(row), row.text(8),  row.integer(9), row.integer(10),
            row.text(11), row.text(12), row.text(13),   row.integer(14)};
}

CatalogSnapshot readSnapshot(const SqliteStatement& row) {
    return {row.text(0), row.text(1), row.text(2), row.integer(3)};
}

ProjectListItem readListItem(const SqliteStatement& row) {
    return {row.text(0), row.text(1), row.text(2), number(row, 3), row.integer(4)};
}

// Columns 0 to 4 are those of the list item. That lets listProjects() use the same select and
// leave the last three unread.
CatalogProject readProject(const SqliteStatement& row) {
    return {readListItem(row), row.text(5), number(row, 6), row.integer(7)};
}

// The blank at the end matters, since conditions are appended directly. The '' holds the place of
// the slot's id, which an entry doesn't have.
constexpr std::string_view selectEntry =
    "SELECT id, '', path, filename, rating, color_label, flagged, updated_at, directory, file_size, "
    "file_modified_at, edit_blob_id, preview1_blob_id, preview2_blob_id, created_at FROM entries ";
// Path, rating, label and flag come from the entry, so a rating given once shows in each slot of
// that image. Edits and previews are the slot's own and aren't read here.
constexpr std::string_view selectSlot =
    "SELECT e.id, pe.id, e.path, e.filename, e.rating, e.color_label, e.flagged, e.updated_at "
    "FROM project_entries pe JOIN entries e ON e.id = pe.entry_id ";
// The count comes from a subquery instead of a join, so a project without images is still listed,
// with 0.
constexpr std::string_view selectProject =
    "SELECT id, name, description, (SELECT COUNT(*) FROM project_entries WHERE project_id = projects.id), "
    "updated_at, cover_blob_id, sort_order, created_at FROM projects ";

// Puts a select from above and its condition together; a std::string_view has no + for that.
std::string operator+(std::string_view select, const char* condition) {
    return std::string(select) + condition;
}

/// Tells of changes that are undone.
class Transaction : public SqliteTransaction {
public:
    using SqliteTransaction::SqliteTransaction;
    // Runs before the destructor of the base class, also while an exception passes through, so the
    // log shows it next to the error that caused it.
    ~Transaction() {
        if (!isCommitted())
            log(LogLevel::Warning, "Transaction not committed, rolling back");
    }
};

/// What it changes outlives a crash of the whole system too, for which the disk has to be waited for.
class DurableChange {
public:
    // SQLite refuses to change this setting inside a transaction, so this object has to be made
    // before the Transaction and, as locals are destroyed in reverse, outlives it. It holds for
    // the whole connection, which is why it is used under the write lock.
    explicit DurableChange(SqliteDatabase& database)
        : m_database(database) {
        m_database.exec("PRAGMA synchronous = FULL");
    }
    // An exception that left a destructor would end the program, so a failure stays here.
    ~DurableChange() {
        try {
            m_database.exec("PRAGMA synchronous = NORMAL");
        } catch (const SqliteError&) {
            // Later changes only take longer.
        }
    }
    DurableChange(const DurableChange&) = delete;
    DurableChange& operator=(const DurableChange&) = delete;

private:
    SqliteDatabase& m_database;
};

/// Seconds since 1601, the form that stored catalogs have.
std::int64_t modifiedAt(const fs::path& file) {
    constexpr std::int64_t from1601To1970 = 11'644'473'600;
    // The epoch of the file clock differs between platforms, hence the way through the system
    // clock before the seconds are counted.
    const auto time = fs::file_time_type::clock::to_sys(fs::last_write_time(file));
    // Rounds down for times before 1970 as well: half a second before it gives -1, where a plain
    // cast would give 0. The first second of 1970 itself becomes 11644473600.
    return std::chrono::floor<std::chrono::seconds>(time).time_since_epoch().count() + from1601To1970;
}

/// As entries keep them; 0, 0 when there is no such file.
std::pair<std::int64_t, std::int64_t> sizeAndTime(const fs::path& file) {
    try {
        // Either call may throw, and then both numbers are 0. An empty file has size 0 too, so
        // only the time tells whether the file is there.
        return {static_cast<std::int64_t>(fs::file_size(file)), modifiedAt(file)};
    } catch (const fs::filesystem_error&) {
        return {};
    }
}

/// Tells apart the pictures of a burst, which may have the same size and second; a copy has it, too.
std::string contentMark(const std::string& file) {
    // The metadata, with each picture's number or fraction of a second, and mostly a small picture.
    constexpr std::size_t head = 1 << 16;
    // Only the first 65536 bytes count, so a large raw file needn't be read as a whole. The number
    // is kept as text because it goes into the value column of meta.
    return std::to_string(fnv1a64(readFileHead(file, head)));
}

/// Whether the file had its name already at that time, in seconds since 1970.
bool wasThere(const std::string& file, std::int64_t time) {
    // Renaming a file or writing to it renews this time, while the modification time can be
    // carried along from elsewhere. So a file that was put under this name later shows up here
    // although its modification time is old.
    return QFileInfo(QString::fromStdString(file)).metadataChangeTime().toSecsSinceEpoch() <= time;
}

// Any index but 2 means the first preview. Names of columns can't be bound to a statement like
// values, so this one goes into its text.
std::string previewColumn(int index) {
    return index == 2 ? "preview2_blob_id" : "preview1_blob_id";
}

/// Of a file that has become another one, with its new size and time.
void forgetPreviews(const SqliteDatabase& database, const std::string& entryId,
                    std::pair<std::int64_t, std::int64_t> file) {
    // The slots of this image in all projects show the same file, so their previews are outdated
    // with those of the entry. The caller's transaction keeps both updates together. Only the
    // references go; the blobs aren't touched here.
    SqliteStatement(
        database,
        "UPDATE project_entries SET preview1_blob_id = NULL, preview2_blob_id = NULL WHERE entry_id = ?",
        entryId)
        .step();
    // With size and time stored in the same step, the next comparison in
    // arePreviewsOfPresentFile() finds the file unchanged.
    SqliteStatement(database,
                    "UPDATE entries SET preview1_blob_id = NULL, preview2_blob_id = NULL, file_size = ?, "
                    "file_modified_at = ? WHERE id = ?",
                    file.first, file.second, entryId)
        .step();
}

/// Shares the pixels of an image that is small enough.
cv::Mat fitInto(const cv::Mat& image, int maxSide) {
    // The longer side decides, and smaller images aren't enlarged. With maxSide 1500, 6000 x 4000
    // gives the scale 0.25 and so 1500 x 1000.
    const int side = std::max(image.cols, image.rows);
    if (side <= maxSide)
        return image;
    const double scale = double(maxSide) / side;
    // A very narrow image would otherwise lose a side, and cv::resize fails for a size of 0: at
    // 20000 x 5 and maxSide 1000, the scale 0.05 makes 0.25 of the 5, which rounds to 0 and is
    // raised to 1.
    const auto scaled = [&](int length) { return std::max(1, cvRound(length * scale)); };
    cv::Mat small;
    // INTER_AREA averages the pixels that fall together, which avoids moiré when shrinking. The
    // two zeros are scale factors, derived from the given size.
    cv::resize(image, small, {scaled(image.cols), scaled(image.rows)}, 0, 0, cv::INTER_AREA);
    return small;
}

/// Those can't be read without writing.
bool hasWaitingChanges(const std::string& path) {
    // In its write-ahead mode SQLite keeps committed changes in this file until they are moved to
    // the database. A missing file and an empty one both mean that nothing waits.
    std::error_code missing;
    const std::uintmax_t size = fs::file_size(path + "-wal", missing);
    return !missing && size > 0;
}
} // namespace

// A failure to open doesn't leave as an exception but as Condition::Closed. Then m_database stays
// null, and attempt() returns before anything uses it.
Catalog::Catalog(const std::string& directory)
    : m_databasePath(directory + "/catalog.db")
    , m_damageMark(m_databasePath + ".damaged")
    , m_editStates(directory + "/blobs/edit_states")
    , m_previews(directory + "/blobs/previews") {
    try {
        // Folders that exist already are no error, so a catalog in a place that can't be written
        // gets past this step.
        for (const char* folder : {"/blobs/edit_states", "/blobs/previews"})
            fs::create_directories(directory + folder);
        m_database = openDatabase();
        log(LogLevel::Info, "Catalog opened:", m_databasePath);
    } catch (const std::exception& error) {
        log(LogLevel::Error, "Initialization failed:", error.what());
        m_condition = Condition::Closed;
    }
}

// Tries the catalog as it is, a renewed one if it is damaged, and last a file that can only be
// read. What fails beyond that reaches the constructor, which closes the catalog. The folder stays
// locked throughout, so another program can't open the file between renewal and opening.
std::unique_ptr<SqliteDatabase> Catalog::openDatabase() {
    // Nobody opens a file that is just being replaced.
    const FolderLock lock(parentDirOf(m_databasePath));
    // The mark was left by an earlier run that met damage while the database was in use and
    // couldn't be replaced.
    if (fileExists(m_damageMark))
        try {
            renew();
        } catch (const std::exception& error) {
            // The old file may still be readable in large part, so work goes on with it.
            // noteDamage() sets the mark again for the next start and remembers the damage for
            // whenDamaged(), as nobody can be listening yet.
            log(LogLevel::Error, "The damaged catalog stays in use:", error.what());
            noteDamage();
        }
    try {
        auto database = std::make_unique<SqliteDatabase>(openCatalogDatabase(m_databasePath));
        if (database->isReadOnly())
            m_condition = Condition::ReadOnly;
        return database;
    } catch (const SqliteError& error) {
        log(LogLevel::Error, error.what());
        // This damage shows up only on opening, without a mark. One renewal is tried; if the new
        // file can't be opened either, the exception goes on to the constructor.
        if (error.kind == SqliteError::Kind::Damaged) {
            renew();
            return std::make_unique<SqliteDatabase>(openCatalogDatabase(m_databasePath));
        }
        // With changes still waiting, the catalog is rather closed than shown without them.
        if (error.kind != SqliteError::Kind::NotWritable || hasWaitingChanges(m_databasePath))
            throw;
        // Kept in a member because takeReader() has to open its connections in the same way.
        m_readAccess = SqliteDatabase::Access::Unchanging;
        auto database = std::make_unique<SqliteDatabase>(m_databasePath, m_readAccess);
        // SQLite doesn't look into a file before the first statement. This one makes an unreadable
        // file fail here, while the constructor can still close the catalog, and not at some later
        // read.
        SqliteStatement(*database, "SELECT 1 FROM entries").step();
        m_condition = Condition::ReadOnly;
        return database;
    }
}

// The mark goes last: if renewing throws, it stays and the next start tries again. The caller
// holds the lock of the folder.
void Catalog::renew() {
    renewCatalogDatabase(m_databasePath);
    std::error_code missing;
    fs::remove(m_damageMark, missing);
    m_condition = Condition::Renewed;
}

// Const, since reading finds damage too. The exchange lets only the first report through, however
// many threads meet the damage.
void Catalog::noteDamage() const {
    const std::lock_guard lock(m_damageLock);
    if (std::exchange(m_isDamaged, true))
        return;
    // The next start shall know.
    replaceFile(m_damageMark, {});
    // Called on the thread that met the damage and with m_damageLock held, so the listener should
    // only pass the news on.
    if (m_tellDamage)
        m_tellDamage();
}

void Catalog::whenDamaged(std::function<void()> tell) {
    const std::lock_guard lock(m_damageLock);
    m_tellDamage = std::move(tell);
    // Damage found while opening comes before anyone can have registered, and is told now.
    if (m_isDamaged)
        m_tellDamage();
}

// The one place where exceptions of database work end. The result is empty when the catalog is
// closed or the work threw. Work has to return a value, since there is no optional of void; hence
// the "return true" in several callers.
template <class Work>
auto Catalog::attempt(Work work) const {
    std::optional<decltype(work())> result;
    if (!isOpen())
        return result;
    try {
        result = work();
    } catch (const SqliteError& error) {
        const bool prepared = !dynamic_cast<const SqlitePrepareError*>(&error);
        log(LogLevel::Error, prepared ? "SQL exec error:" : "Prepare error:", error.what());
        if (error.kind == SqliteError::Kind::Damaged)
            noteDamage();
    } catch (const std::exception& error) {
        log(LogLevel::Error, "SQL exec error:", error.what());
    }
    return result;
}

// Lets several threads read at once, each with its own connection; the lock is held only to take
// one and give it back. If work throws, the connection isn't returned but closed, so the pool
// holds only those whose last work succeeded.
template <class Work>
auto Catalog::query(Work work) const {
    return attempt([&] {
        std::unique_ptr<SqliteDatabase> connection = takeReader();
        auto result = work(*connection);
        const std::lock_guard lock(m_readersLock);
        m_readers.push_back(std::move(connection));
        return result;
    });
}

// The pool grows to the largest number of reads that ran at the same time. These connections
// aren't the one that writes, so they don't see the changes of a transaction before its commit.
std::unique_ptr<SqliteDatabase> Catalog::takeReader() const {
    const std::lock_guard lock(m_readersLock);
    if (m_readers.empty())
        return std::make_unique<SqliteDatabase>(m_databasePath, m_readAccess);
    auto connection = std::move(m_readers.back());
    m_readers.pop_back();
    return connection;
}

static thread_local bool changesArePostponable = false;

// Holds for the thread that makes it. These objects don't nest: the end of an inner one ends the
// effect of the outer one as well.
PostponableChanges::PostponableChanges() {
    changesArePostponable = true;
}

PostponableChanges::~PostponableChanges() {
    changesArePostponable = false;
}

template <class Work>
auto Catalog::modify(Work work) {
    // Read before keepGuiAlive(), since the flag belongs to the calling thread and the work may
    // run on another.
    const bool isUrgent = !changesArePostponable;
    decltype(attempt([&] { return work(*m_database); })) result;
    keepGuiAlive([&] {
        result = attempt([&] {
            // The same thread may come here again while it holds the lock, when changeTogether()
            // calls methods that modify. Patience is set under the lock because it belongs to the
            // shared connection.
            const std::lock_guard lock(m_writeLock);
            m_database->setPatient(isUrgent);
            return work(*m_database);
        });
    });
    // Remembers that a change was lost, also when the catalog is closed. A postponable one isn't
    // counted.
    if (!result && isUrgent)
        m_refusedChange = true;
    return result;
}

// Calls of change() inside join this transaction, as they use the same connection. One that fails
// is caught by its own attempt() and doesn't undo the others; an exception from changes() itself
// or a failed commit undoes everything.
bool Catalog::changeTogether(const std::function<void()>& changes) {
    return modify([&](SqliteDatabase& database) {
               Transaction transaction(database);
               changes();
               transaction.commit();
               return true;
           })
        .has_value();
}

// The values are bound to the question marks in their order. A failed statement gives an empty
// list, just like one that finds nothing.
template <class Record, class... Values>
std::vector<Record> Catalog::select(Record (*read)(const SqliteStatement&), std::string_view sql,
                                    const Values&... values) const {
    auto records = query([&](const SqliteDatabase& database) {
        std::vector<Record> all;
        for (SqliteStatement rows(database, sql, values...); rows.step();)
            all.push_back(read(rows));
        return all;
    });
    return std::move(records).value_or(std::vector<Record>());
}

// Fetches the whole result before it takes the first row, so it is meant for statements that match
// one row, by an id, a path or as a count.
template <class Record, class... Values>
std::optional<Record> Catalog::selectFirst(Record (*read)(const SqliteStatement&), std::string_view sql,
                                           const Values&... values) const {
    auto records = select(read, sql, values...);
    return records.empty() ? std::nullopt : std::optional(std::move(records.front()));
}

// The number of changed rows, or nothing on failure. An unknown id gives 0, which is still a
// value, so the callers that test has_value() report success for it. The number is read under the
// same lock, before another change can replace it.
template <class... Values>
std::optional<int> Catalog::change(std::string_view sql, const Values&... values) {
    return modify([&](SqliteDatabase& database) {
        SqliteStatement(database, sql, values...).step();
        return database.changedRows();
    });
}

CatalogStats Catalog::stats() const {
    const auto count = [&](const char* sql) { return selectFirst(firstNumber, sql).value_or(0); };
    CatalogStats stats;
    stats.entryCount = count("SELECT COUNT(*) FROM entries");
    stats.projectCount = count("SELECT COUNT(*) FROM projects");
    stats.snapshotCount = count("SELECT COUNT(*) FROM snapshots");
    // Throws when the file is missing, unlike the counts, which fall back to 0. logStats() catches
    // that.
    stats.databaseBytes = static_cast<std::int64_t>(fs::file_size(m_databasePath));
    stats.blobBytes = static_cast<std::int64_t>(m_editStates.totalSize() + m_previews.totalSize());
    return stats;
}

std::string Catalog::addEntry(const std::string& path) {
    const auto [size, time] = sizeAndTime(path); // files that can't be read have an entry too
    // The id follows from the path alone, so adding a file twice leads to the same id. INSERT OR
    // IGNORE then leaves the existing row with its rating and edits.
    const std::string id = sha256Hex(path);
    const std::string name = fileNameOf(path);
    log(LogLevel::Debug, "addEntry:", name, "size:", size);
    const auto added =
        change("INSERT OR IGNORE INTO entries (id, path, filename, directory, file_size, file_modified_at) "
               "VALUES (?, ?, ?, ?, ?, ?)",
               id, path, name, parentDirOf(path), size, time);
    return added ? id : std::string();
}

std::string Catalog::getOrCreateEntryId(const std::string& path) {
    const auto entry = findEntryByPath(path);
    return entry ? entry->entry_id : addEntry(path);
}

std::vector<std::string> Catalog::getOrCreateEntryIds(const std::vector<std::string>& paths) {
    std::vector<std::string> known(paths.size());
    for (std::size_t i = 0; i < paths.size(); ++i)
        if (const auto entry = findEntryByPath(paths[i]))
            known[i] = entry->entry_id;
    // When each file has an entry already, nothing is written and the write lock isn't needed.
    if (!std::ranges::count(known, ""))
        return known;
    // A second list, since ids made in a transaction that is undone mustn't be returned. On
    // failure the caller gets the known ids, with empty strings for the rest, in the order of the
    // paths. A path given twice gets the same id twice.
    std::vector<std::string> all = known;
    const bool added = changeTogether([&] {
        for (std::size_t i = 0; i < paths.size(); ++i)
            if (all[i].empty())
                all[i] = addEntry(paths[i]);
    });
    return added ? all : known;
}

std::optional<CatalogEntry> Catalog::getEntry(const std::string& entryId) const {
    return selectFirst(readEntry, selectEntry + "WHERE id = ?", entryId);
}

std::optional<CatalogEntry> Catalog::findEntryByPath(const std::string& path) const {
    return selectFirst(readEntry, selectEntry + "WHERE path = ?", path);
}

// Ratings outside are brought to the nearest end, so 7 is stored as 5 and -1 as 0. FolderStats
// counts on this range with its six ratingCounts.
bool Catalog::setRating(const std::string& entryId, std::int32_t rating) {
    return change("UPDATE entries SET rating = ? WHERE id = ?", std::clamp(rating, 0, 5), entryId)
        .has_value();
}

std::vector<std::int32_t> Catalog::ratings(const std::vector<std::string>& paths) const {
    std::vector<std::int32_t> ratings(paths.size());
    query([&](const SqliteDatabase& database) {
        // While one statement reads, the others needn't lock the file each by itself.
        SqliteStatement reading(database, "SELECT 1 FROM meta");
        // Declared outside the loop, since a statement standing on a row keeps its read
        // transaction open only as long as it lives.
        reading.step();
        SqliteStatement row(database, "SELECT rating FROM entries WHERE path = ?");
        for (std::size_t i = 0; i < paths.size(); ++i) {
            // The statement is compiled once and only gets another path each time. Files without
            // an entry keep the rating 0.
            row.restart(paths[i]);
            if (row.step())
                ratings[i] = firstNumber(row);
        }
        return true;
    });
    return ratings;
}

// The statement has to give the id of the edits first and that of the entry second. No row, an
// empty id, a missing blob and text that can't be read all give no edits.
std::optional<EditSettings> Catalog::loadEdits(std::string_view sql, const std::string& id,
                                               const char* missing) const {
    const auto [blob, entry] = selectFirst(readEditsId, sql, id).value_or(std::pair("", ""));
    if (blob.empty())
        return {};
    const auto text = m_editStates.getJson(blob);
    if (!text)
        log(LogLevel::Warning, missing, id);
    auto edits = text ? deserializeEditSettings(*text) : std::nullopt;
    // For a slot this is the id of its entry and not its own, so an image counts as the same one
    // in whatever project it is.
    if (edits)
        completeSeed(*edits, entry);
    return edits;
}

// Gives the id of the new blob, empty on failure. saveEditStates() calls it from several threads
// at once.
std::string Catalog::putEdits(const std::string& text) {
    const std::string blob = isOpen() ? m_editStates.putJson(text) : std::string();
    if (blob.empty())
        m_refusedChange = true;
    return blob;
}

std::vector<bool> Catalog::saveEditStates(const std::vector<EditsToSave>& all) {
    // Holds the serialized settings first and then, at the same index, the ids of their blobs.
    // Each index is written by one thread only, so the loop needs no lock.
    std::vector<std::string> texts(all.size());
    const auto forEach = [&](auto act) {
        cv::parallel_for_({0, static_cast<int>(all.size())}, [&](const cv::Range& range) {
            for (auto i = static_cast<std::size_t>(range.start); i < static_cast<std::size_t>(range.end); ++i)
                texts[i] = act(i);
        });
    };
    // The GUI may change its settings while it is kept alive.
    forEach([&](std::size_t i) { return serializeEditSettings(all[i].settings); });
    std::vector<bool> saved(all.size());
    keepGuiAlive([&] {
        // Mostly waiting for the disk, which takes many files in the time of one.
        forEach([&](std::size_t i) { return putEdits(texts[i]); });
        // If no blob could be written there is nothing to assign. If the transaction fails, the
        // value_or leaves false for all of them.
        if (std::ranges::any_of(texts, [](const std::string& blob) { return !blob.empty(); }))
            saved = assignEdits(all, texts).value_or(saved);
    });
    return saved;
}

// Assigns in one transaction, so the disk is waited for once and not per image. If the second of
// three blobs failed and the row of the third is gone, the result is true, false, false, and the
// first is stored nevertheless.
std::optional<std::vector<bool>> Catalog::assignEdits(const std::vector<EditsToSave>& all,
                                                      const std::vector<std::string>& blobs) {
    return modify([&](SqliteDatabase& database) {
        std::vector<bool> saved(all.size());
        const DurableChange durable(database);
        Transaction transaction(database);
        SqliteStatement entry(database, "UPDATE entries SET edit_blob_id = ? WHERE id = ?");
        SqliteStatement slot(database, "UPDATE project_entries SET edit_blob_id = ? WHERE id = ?");
        for (std::size_t i = 0; i < all.size(); ++i) {
            if (blobs[i].empty())
                continue;
            // The id of the slot decides: with one, the edits go to the project only and the entry
            // keeps its own.
            const bool inProject = !all[i].slotId.empty();
            SqliteStatement& update = inProject ? slot : entry;
            update.restart(blobs[i], inProject ? all[i].slotId : all[i].entryId);
            update.step();
            // Without a row the edits would be lost.
            saved[i] = database.changedRows() > 0;
        }
        transaction.commit();
        return saved;
    });
}

std::optional<EditSettings> Catalog::loadEditState(const std::string& entryId) const {
    return loadEdits("SELECT edit_blob_id, id FROM entries WHERE id = ?", entryId,
                     "Edit blob not found for entry:");
}

bool Catalog::saveEditState(const std::string& entryId, const EditSettings& settings) {
    log(LogLevel::Debug, "saveEditState:", entryId);
    return saveEditStates({{entryId, {}, settings}}).front();
}

// Only the reference goes. The blob has to stay, since addToProject() and copyToProject() let
// several rows share one.
bool Catalog::clearEditState(const std::string& entryId) {
    return change("UPDATE entries SET edit_blob_id = NULL WHERE id = ?", entryId).has_value();
}

std::optional<EditSettings> Catalog::loadProjectEditState(const std::string& slotId) const {
    return loadEdits("SELECT edit_blob_id, entry_id FROM project_entries WHERE id = ?", slotId,
                     "Edit blob not found for slot:");
}

bool Catalog::saveProjectEditState(const std::string& slotId, const EditSettings& settings) {
    log(LogLevel::Debug, "saveProjectEditState:", slotId);
    return saveEditStates({{{}, slotId, settings}}).front();
}

bool Catalog::clearProjectEditState(const std::string& slotId) {
    return change("UPDATE project_entries SET edit_blob_id = NULL WHERE id = ?", slotId).has_value();
}

// A slot without edits gives none; those of its entry don't stand in for them.
std::optional<EditSettings> Catalog::loadSavedEdits(const std::string& path,
                                                    const std::string& slotId) const {
    return slotId.empty() ? loadEdits("SELECT edit_blob_id, id FROM entries WHERE path = ?", path,
                                      "Edit blob not found for file:")
                          : loadProjectEditState(slotId);
}

// Tells which edits are stored without opening their blob; empty for an unknown file or slot.
std::string Catalog::savedEditsId(const std::string& path, const std::string& slotId) const {
    const bool ofFile = slotId.empty();
    return selectFirst(firstText,
                       ofFile ? "SELECT edit_blob_id FROM entries WHERE path = ?"
                              : "SELECT edit_blob_id FROM project_entries WHERE id = ?",
                       ofFile ? path : slotId)
        .value_or("");
}

std::string Catalog::createSnapshot(const std::string& entryId, const std::string& name,
                                    const EditSettings& settings) {
    // Serialized before the GUI is kept alive, which might change the settings meanwhile. The
    // variable holds the text first and the id of its blob afterwards.
    std::string blob = serializeEditSettings(settings);
    keepGuiAlive([&] { blob = putEdits(blob); });
    if (blob.empty())
        return {};
    // The time is part of it, so an image can have several snapshots of the same name.
    const std::string id = sha256Hex(entryId + name + nowTimestampText());
    log(LogLevel::Debug, "createSnapshot:", name, "entry:", entryId);
    const auto created = modify([&](SqliteDatabase& database) {
        const DurableChange durable(database);
        SqliteStatement(
            database,
            "INSERT OR REPLACE INTO snapshots (id, entry_id, name, edit_blob_id) VALUES (?, ?, ?, ?)", id,
            entryId, name, blob)
            .step();
        return true;
    });
    return created ? id : std::string();
}

bool Catalog::deleteSnapshot(const std::string& snapshotId) {
    log(LogLevel::Debug, "deleteSnapshot:", snapshotId);
    return change("DELETE FROM snapshots WHERE id = ?", snapshotId).has_value();
}

std::vector<CatalogSnapshot> Catalog::listSnapshots(const std::string& entryId) const {
    // Newest first; of those with the same time, the row inserted later comes first.
    return select(readSnapshot,
                  "SELECT id, entry_id, name, created_at FROM snapshots WHERE entry_id = ? "
                  "ORDER BY created_at DESC, rowid DESC",
                  entryId);
}

std::optional<CatalogSnapshot> Catalog::getSnapshot(const std::string& snapshotId) const {
    return selectFirst(readSnapshot, "SELECT id, entry_id, name, created_at FROM snapshots WHERE id = ?",
                       snapshotId);
}

std::optional<EditSettings> Catalog::loadSnapshotEditState(const std::string& snapshotId) const {
    return loadEdits("SELECT edit_blob_id, entry_id FROM snapshots WHERE id = ?", snapshotId,
                     "Snapshot blob not found:");
}

std::string Catalog::createProject(const std::string& name) {
    log(LogLevel::Debug, "createProject:", name);
    const std::string id = sha256Hex(name + nowTimestampText());
    return change("INSERT INTO projects (id, name) VALUES (?, ?)", id, name) ? id : std::string();
}

bool Catalog::deleteProject(const std::string& projectId) {
    log(LogLevel::Debug, "deleteProject:", projectId);
    return change("DELETE FROM projects WHERE id = ?", projectId).has_value();
}

bool Catalog::renameProject(const std::string& projectId, const std::string& name) {
    return change("UPDATE projects SET name = ? WHERE id = ?", name, projectId).has_value();
}

std::optional<CatalogProject> Catalog::getProject(const std::string& projectId) const {
    return selectFirst(readProject, selectProject + "WHERE id = ?", projectId);
}

std::vector<ProjectListItem> Catalog::listProjects() const {
    return select(readListItem, selectProject + "ORDER BY sort_order, name");
}

// Copying the edits means copying the id of their blob. Later edits of the slot get a blob of
// their own, and the entry isn't affected.
std::vector<std::string> Catalog::addToProject(const std::string& projectId,
                                               const std::vector<std::string>& entryIds, bool copyEdits) {
    return insertSlots(projectId, entryIds,
                       copyEdits ? "SELECT ?, projects.id, entries.id, entries.edit_blob_id "
                                   "FROM projects, entries WHERE projects.id = ? AND entries.id = ?"
                                 : "SELECT ?, projects.id, entries.id, NULL "
                                   "FROM projects, entries WHERE projects.id = ? AND entries.id = ?");
}

// The new slots refer to the same entries and start with the same edits, but without previews,
// which aren't among the inserted columns.
std::vector<std::string> Catalog::copyToProject(const std::string& projectId,
                                                const std::vector<std::string>& slotIds) {
    return insertSlots(projectId, slotIds,
                       "SELECT ?, projects.id, source.entry_id, source.edit_blob_id "
                       "FROM projects, project_entries source WHERE projects.id = ? AND source.id = ?");
}

// The select has three parameters: the id of the new slot, the project and the source. It is
// joined to the INSERT as text, so its columns have to match the four named there.
std::vector<std::string> Catalog::insertSlots(const std::string& projectId,
                                              const std::vector<std::string>& sources,
                                              const std::string& select) {
    if (sources.empty())
        return {};
    log(LogLevel::Debug, "Add to project:", projectId, "images:", sources.size());
    auto slots = modify([&](SqliteDatabase& database) {
        std::vector<std::string> added;
        Transaction transaction(database);
        // Unknown ids select nothing to insert.
        SqliteStatement insert(
            database, "INSERT INTO project_entries (id, project_id, entry_id, edit_blob_id) " + select);
        for (std::size_t i = 0; i < sources.size(); ++i) {
            // The index keeps the ids apart when the same image is given twice, as the time may be
            // the same for both.
            const std::string id = sha256Hex(projectId + sources[i] + nowTimestampText() + std::to_string(i));
            insert.restart(id, projectId, sources[i]);
            insert.step();
            // Sources that are unknown are left out, so the result may be shorter than the list
            // given, in the same order.
            if (database.changedRows() > 0)
                added.push_back(id);
        }
        transaction.commit();
        return added;
    });
    if (!slots)
        log(LogLevel::Error, "Commit failed, nothing added to project:", projectId);
    return std::move(slots).value_or(std::vector<std::string>());
}

bool Catalog::removeFromProject(const std::string& projectId, const std::vector<std::string>& slotIds) {
    log(LogLevel::Debug, "removeFromProject:", projectId, "slots:", slotIds.size());
    const auto removed = modify([&](SqliteDatabase& database) {
        Transaction transaction(database);
        // The project is part of the condition, so the id of another project's slot removes
        // nothing. That isn't a failure, and the others are still removed.
        SqliteStatement remove(database, "DELETE FROM project_entries WHERE id = ? AND project_id = ?");
        for (const std::string& id : slotIds) {
            remove.restart(id, projectId);
            remove.step();
        }
        transaction.commit();
        return true;
    });
    if (!removed)
        log(LogLevel::Error, "removeFromProject: commit failed, nothing removed");
    return removed.has_value();
}

std::vector<ProjectEntryRow> Catalog::listProjectEntries(const std::string& projectId) const {
    // Creation time and rowid settle the order of slots with the same sort_order, so the list
    // doesn't change between two reads.
    return select(readRow,
                  selectSlot + "WHERE pe.project_id = ? ORDER BY pe.sort_order, pe.created_at, pe.rowid",
                  projectId);
}

std::optional<ProjectEntryRow> Catalog::getProjectEntry(const std::string& slotId) const {
    return selectFirst(readRow, selectSlot + "WHERE pe.id = ?", slotId);
}

std::int32_t Catalog::countProjectEntries(const std::string& projectId) const {
    return selectFirst(firstNumber, "SELECT COUNT(*) FROM project_entries WHERE project_id = ?", projectId)
        .value_or(0);
}

// The table is named by the callers in this file, since it can't be bound like a value. Checking
// isOpen() first spares shrinking and encoding an image that couldn't be assigned anyway.
bool Catalog::savePreview(const std::string& table, const std::string& id, const cv::Mat& image, int index,
                          const PreviewOptions& options) {
    if (!isOpen())
        return false;
    const std::string blob = m_previews.putWebp(fitInto(image, options.maxSide), options.quality);
    return !blob.empty() &&
           change("UPDATE " + table + " SET " + previewColumn(index) + " = ? WHERE id = ?", blob, id);
}

std::optional<cv::Mat> Catalog::readPreview(const std::string& table, const std::string& id,
                                            int index) const {
    const auto blob =
        selectFirst(firstText, "SELECT " + previewColumn(index) + " FROM " + table + " WHERE id = ?", id);
    return blob ? m_previews.getWebp(*blob) : std::nullopt;
}

bool Catalog::storePreview(const std::string& entryId, const cv::Mat& image, int index,
                           const PreviewOptions& options) {
    log(LogLevel::Debug, "storePreview:", entryId, "index:", index, image.cols, "x", image.rows);
    return savePreview("entries", entryId, image, index, options);
}

bool Catalog::storeProjectPreview(const std::string& slotId, const cv::Mat& image, int index,
                                  const PreviewOptions& options) {
    log(LogLevel::Debug, "storeProjectPreview:", slotId, "index:", index, image.cols, "x", image.rows);
    return savePreview("project_entries", slotId, image, index, options);
}

std::optional<cv::Mat> Catalog::loadPreview(const std::string& entryId, int index) const {
    return readPreview("entries", entryId, index);
}

std::optional<cv::Mat> Catalog::loadProjectPreview(const std::string& slotId, int index) const {
    return readPreview("project_entries", slotId, index);
}

// Checks whether the file is still the one its previews were made of, and if not, forgets them and
// notes the new file. False tells the caller that they are outdated. Without an entry there are no
// previews to doubt.
bool Catalog::arePreviewsOfPresentFile(const std::string& path) {
    const auto entry = findEntryByPath(path);
    const std::pair<std::int64_t, std::int64_t> file = sizeAndTime(path);
    // Those of a file that is away are all there is to see.
    if (!entry || file.second == 0)
        return true;
    // Entries have no column for it, and programs of other versions don't note it.
    const std::string key = "previews are of " + entry->entry_id;
    const std::string mark = contentMark(path);
    const std::string known =
        selectFirst(firstText, "SELECT value FROM meta WHERE key = ?", key).value_or("");
    // Two pictures of a burst may both have 25000000 bytes and the same second; if one takes the
    // place of the other, only the mark differs. Where no mark is noted yet, the file must have
    // been in place when the entry was made.
    const bool isSame = file == std::pair(entry->file_size, entry->file_modified_at) &&
                        (known.empty() ? wasThere(path, entry->created_at) : known == mark);
    // With a mark noted there is nothing new to store. A catalog that is only read can't store
    // one, so the comparison is made again each time.
    if (isSame && (!known.empty() || m_condition == Condition::ReadOnly))
        return true;
    // Notes the mark for the first time, or replaces it as the previews are forgotten. Together in
    // one transaction, the new mark can't be stored while the old previews stay.
    modify([&](SqliteDatabase& database) {
        Transaction transaction(database);
        if (!isSame)
            forgetPreviews(database, entry->entry_id, file);
        SqliteStatement(database, "INSERT OR REPLACE INTO meta VALUES (?, ?)", key, mark).step();
        transaction.commit();
        return true;
    });
    return isSame;
}

bool Catalog::forgetPreview(const std::string& path, const std::string& slotId) {
    // Drops the first preview only; the second one stays.
    return (slotId.empty()
                ? change("UPDATE entries SET preview1_blob_id = NULL WHERE path = ?", path)
                : change("UPDATE project_entries SET preview1_blob_id = NULL WHERE id = ?", slotId))
        .has_value();
}

namespace {
void logStats(const Catalog& catalog) {
    // Statistics are only for the log, so a folder that can't be measured mustn't keep the program
    // from starting.
    try {
        const CatalogStats stats = catalog.stats();
        log(LogLevel::Info, "Stats — entries:", stats.entryCount, "projects:", stats.projectCount,
            "snapshots:", stats.snapshotCount, "db:", stats.databaseBytes / 1024,
            "KB, blobs:", stats.blobBytes / 1048576, "MB");
    } catch (const fs::filesystem_error& error) {
        log(LogLevel::Warning, "No stats:", error.what());
    }
}

std::optional<EditSettings> savedEditSettings(const std::string& path) {
    return catalogInstance().loadSavedEdits(path, {});
}
} // namespace

Catalog& catalogInstance() {
    // Made on the first call; other threads that call meanwhile wait until it is done. Nothing in
    // here may call catalogInstance(), which would enter the unfinished initialization again. So
    // logStats() gets the new object, and savedEditSettings() is only handed over.
    static const auto catalog = [] {
        auto opened = std::make_unique<Catalog>(catalogDir());
        if (opened->isOpen() && isLoggingEnabled())
            logStats(*opened);
        setSavedEditSettings(savedEditSettings);
        return opened;
    }();
    return *catalog;
}
