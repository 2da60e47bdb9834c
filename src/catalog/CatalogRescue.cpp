#include "catalog/CatalogRescue.h"

#include "app/Files.h"
#include "app/Log.h"
#include "catalog/CatalogDatabase.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace {
constexpr char walEnding[] = "-wal";

/// Together with the changes that wait beside it.
void moveDatabase(const std::string& from, const std::string& to) {
    fs::rename(from, to);
    std::error_code missing;
    fs::rename(from + walEnding, to + walEnding, missing);
}

void removeDatabase(const std::string& path) {
    for (const char* ending : {"", walEnding, "-shm"})
        fs::remove(path + ending);
}

void keepDatabase(const std::string& path) {
    const std::string kept = path + ".bad";
    // A failing disk damages the next one as well, and the first holds the most.
    for (int number = 2; fileExists(kept); ++number)
        if (const std::string older = kept + std::to_string(number); !fileExists(older))
            moveDatabase(kept, older);
    moveDatabase(path, kept);
    std::error_code missing;
    fs::remove(path + "-shm", missing);
}

/// The rows of a table, in their order and without those that can't be read.
class ReadableRows {
public:
    ReadableRows(const SqliteDatabase& database, const std::string& table)
        : m_rows(database, "SELECT *, rowid FROM " + table + " WHERE rowid > ? ORDER BY rowid", 0)
        , m_idColumn(columnCount(database, table)) {}

    bool next() {
        // More than one damaged page hides.
        constexpr int patience = 20'000;
        for (int misses = 0; misses < patience; ++misses)
            try {
                const bool found = m_rows.step();
                if (found)
                    m_id = m_rows.integer(m_idColumn);
                return found;
            } catch (const SqliteError& error) {
                // A failing disk would take a long time for each.
                if (error.kind != SqliteError::Kind::Damaged)
                    throw;
                m_rows.restart(++m_id);
            }
        return false;
    }
    const SqliteStatement& row() const { return m_rows; }

    static int columnCount(const SqliteDatabase& database, const std::string& table) {
        SqliteStatement count(database, "SELECT COUNT(*) FROM pragma_table_info(?)", table);
        count.step();
        return static_cast<int>(count.integer(0));
    }

private:
    SqliteStatement m_rows;
    const int m_idColumn;
    std::int64_t m_id = 0; ///< of the row that was read or given up last
};

int copyTable(const SqliteDatabase& damaged, const SqliteDatabase& renewed, const std::string& table) {
    std::string places = "?";
    for (int column = 1; column < ReadableRows::columnCount(renewed, table); ++column)
        places += ", ?";
    // Damage may have left values that the tables don't allow.
    SqliteStatement insert(renewed, "INSERT OR IGNORE INTO " + table + " VALUES (" + places + ")");
    int copied = 0;
    for (ReadableRows rows(damaged, table); rows.next(); ++copied) {
        insert.restartWithRow(rows.row());
        insert.step();
    }
    return copied;
}

void copyReadable(const SqliteDatabase& damaged, SqliteDatabase& renewed) {
    // Of what belongs together, either may be lost.
    renewed.exec("PRAGMA foreign_keys = OFF");
    SqliteTransaction transaction(renewed);
    for (const char* table : {"entries", "snapshots", "projects", "project_entries"})
        try {
            const int copied = copyTable(damaged, renewed, table);
            Logger::log(LogLevel::Info, LogCategory::Catalog, "Read from the damaged catalog:", table,
                        copied);
        } catch (const SqlitePrepareError& error) {
            Logger::log(LogLevel::Error, LogCategory::Catalog, "Lost with the damaged catalog:", table,
                        error.what());
        }
    renewed.exec("DELETE FROM snapshots WHERE entry_id NOT IN (SELECT id FROM entries);"
                 "DELETE FROM project_entries WHERE entry_id NOT IN (SELECT id FROM entries)"
                 " OR project_id NOT IN (SELECT id FROM projects)");
    transaction.commit();
}

/// Throws when it can't be known.
bool isReadable(const SqliteDatabase& database) {
    try {
        SqliteStatement(database, "SELECT 1 FROM sqlite_master").step();
        return true;
    } catch (const SqliteError& error) {
        if (error.kind != SqliteError::Kind::Damaged)
            throw;
        return false;
    }
}
} // namespace

void renewCatalogDatabase(const std::string& path) {
    const std::string renewed = path + ".new";
    removeDatabase(renewed);
    {
        SqliteDatabase database = openCatalogDatabase(renewed);
        const SqliteDatabase damaged(path, SqliteDatabase::Access::Alone);
        if (isReadable(damaged))
            copyReadable(damaged, database);
    }
    keepDatabase(path);
    fs::rename(renewed, path);
}
