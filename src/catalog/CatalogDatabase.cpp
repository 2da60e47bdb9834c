/*
 * Opens an SQLite file for reading and writing, sets up the connection, then makes the tables if
 * the stored schema version is missing or 0. The settings come before the tables because SQLite
 * ignores foreign_keys inside a transaction and can't switch to WAL there. A setting that fails is
 * only logged. Failing to open, to read the version or to make the tables throws an SqliteError,
 * which keeps the kind of the first error so that callers can still tell damage from other causes.
 */
#include "catalog/CatalogDatabase.h"

#include "app/Log.h"

namespace {
// SQLite keeps only the journal mode in the file. The others hold for one connection, so they must
// run at each opening. With WAL, NORMAL may lose the last commits in a power failure but keeps the
// database consistent. A negative cache size counts KiB: 65536 of them are 64 MiB.
constexpr const char* pragmas[] = {
    "PRAGMA journal_mode = WAL",
    "PRAGMA synchronous = NORMAL",
    "PRAGMA foreign_keys = ON",
    "PRAGMA cache_size = -65536",
    // What was deleted would come back when a damaged catalog is renewed.
    "PRAGMA secure_delete = ON",
};

// Programs of other versions share the file: its tables must not change. Nothing uses the tags yet.
constexpr char schema[] = R"sql(
CREATE TABLE IF NOT EXISTS meta (
    key TEXT PRIMARY KEY,
    value TEXT NOT NULL
) WITHOUT ROWID;
INSERT OR IGNORE INTO meta VALUES ('schema_version', '1');
INSERT OR IGNORE INTO meta VALUES ('created_at', strftime('%s', 'now'));
UPDATE meta SET value = '1' WHERE key = 'schema_version';

CREATE TABLE IF NOT EXISTS entries (
    id TEXT PRIMARY KEY,
    path TEXT NOT NULL UNIQUE,
    filename TEXT NOT NULL,
    directory TEXT NOT NULL,
    file_size INTEGER DEFAULT 0,
    file_modified_at INTEGER DEFAULT 0,
    rating INTEGER DEFAULT 0 CHECK (rating BETWEEN 0 AND 5),
    color_label INTEGER DEFAULT 0 CHECK (color_label BETWEEN 0 AND 7),
    flagged INTEGER DEFAULT 0,
    edit_blob_id TEXT,
    preview1_blob_id TEXT,
    preview2_blob_id TEXT,
    created_at INTEGER NOT NULL DEFAULT (strftime('%s', 'now')),
    updated_at INTEGER NOT NULL DEFAULT (strftime('%s', 'now'))
);
CREATE INDEX IF NOT EXISTS idx_entries_path ON entries(path);
CREATE INDEX IF NOT EXISTS idx_entries_directory ON entries(directory);
CREATE INDEX IF NOT EXISTS idx_entries_rating ON entries(rating) WHERE rating > 0;
CREATE INDEX IF NOT EXISTS idx_entries_flagged ON entries(flagged) WHERE flagged = 1;
CREATE INDEX IF NOT EXISTS idx_entries_updated ON entries(updated_at DESC);

CREATE TABLE IF NOT EXISTS snapshots (
    id TEXT PRIMARY KEY,
    entry_id TEXT NOT NULL REFERENCES entries(id) ON DELETE CASCADE,
    name TEXT NOT NULL,
    edit_blob_id TEXT NOT NULL,
    preview_blob_id TEXT,
    created_at INTEGER NOT NULL DEFAULT (strftime('%s', 'now')),
    UNIQUE(entry_id, name)
);
CREATE INDEX IF NOT EXISTS idx_snapshots_entry ON snapshots(entry_id);

CREATE TABLE IF NOT EXISTS projects (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    description TEXT DEFAULT '',
    cover_blob_id TEXT,
    sort_order INTEGER DEFAULT 0,
    created_at INTEGER NOT NULL DEFAULT (strftime('%s', 'now')),
    updated_at INTEGER NOT NULL DEFAULT (strftime('%s', 'now'))
);

CREATE TABLE IF NOT EXISTS project_entries (
    id TEXT PRIMARY KEY,
    project_id TEXT NOT NULL REFERENCES projects(id) ON DELETE CASCADE,
    entry_id TEXT NOT NULL REFERENCES entries(id) ON DELETE CASCADE,
    edit_blob_id TEXT,
    preview1_blob_id TEXT,
    preview2_blob_id TEXT,
    sort_order INTEGER DEFAULT 0,
    created_at INTEGER NOT NULL DEFAULT (strftime('%s', 'now')),
    updated_at INTEGER NOT NULL DEFAULT (strftime('%s', 'now'))
);
CREATE INDEX IF NOT EXISTS idx_pe_project ON project_entries(project_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_pe_entry ON project_entries(entry_id);

CREATE TABLE IF NOT EXISTS tags (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL UNIQUE,
    color INTEGER DEFAULT 0
);
CREATE TABLE IF NOT EXISTS entry_tags (
    entry_id TEXT NOT NULL REFERENCES entries(id) ON DELETE CASCADE,
    tag_id INTEGER NOT NULL REFERENCES tags(id) ON DELETE CASCADE,
    PRIMARY KEY (entry_id, tag_id)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS idx_et_tag ON entry_tags(tag_id);

CREATE TRIGGER IF NOT EXISTS entries_updated AFTER UPDATE ON entries
BEGIN
    UPDATE entries SET updated_at = strftime('%s', 'now') WHERE id = NEW.id;
END;
CREATE TRIGGER IF NOT EXISTS projects_updated AFTER UPDATE ON projects
BEGIN
    UPDATE projects SET updated_at = strftime('%s', 'now') WHERE id = NEW.id;
END;
CREATE TRIGGER IF NOT EXISTS pe_updated AFTER UPDATE ON project_entries
BEGIN
    UPDATE project_entries SET updated_at = strftime('%s', 'now') WHERE id = NEW.id;
END;
)sql";

SqliteDatabase open(const std::string& path) {
    try {
        return SqliteDatabase(path, SqliteDatabase::Access::ReadWrite);
    } catch (const SqliteError& error) {
        throw SqliteError(std::string("Failed to open catalog database: ") + error.what(), error.kind);
    }
}

/// 0 while there is none.
int schemaVersion(const SqliteDatabase& database) {
    // Selecting from a table that doesn't exist is an error in SQLite, so a new, empty file has to
    // be recognized here first.
    if (!SqliteStatement(database, "SELECT 1 FROM sqlite_master WHERE name = 'meta'").step())
        return 0;
    SqliteStatement version(database, "SELECT value FROM meta WHERE key = 'schema_version'");
    try {
        // The value is a text: "1" gives 1. Without the row the result is 0, and createSchema then
        // adds it. std::stoi throws invalid_argument for "abc" and out_of_range for too many
        // digits; both are logic errors and count as damage.
        return version.step() ? std::stoi(version.text(0)) : 0;
    } catch (const std::logic_error&) {
        throw SqliteError("The schema's version is no number", SqliteError::Kind::Damaged);
    }
}

/// A database whose tables were made only in part would never be completed: all or nothing.
void createSchema(SqliteDatabase& database) {
    // The version is written in the same transaction as the tables, so a version stored here
    // implies that all of them were committed. The statements can also run on a database that has
    // some of the tables: they skip what exists and set the version to 1.
    SqliteTransaction transaction(database);
    database.exec(schema);
    transaction.commit();
}
} // namespace

SqliteDatabase openCatalogDatabase(const std::string& path) {
    SqliteDatabase database = open(path);
    for (const char* pragma : pragmas)
        try {
            // Each has its own try, so one that fails doesn't keep the rest from running.
            database.exec(pragma);
        } catch (const SqliteError& error) {
            Logger::log(LogLevel::Error, LogCategory::Catalog, "SQL exec error:", error.what());
        }
    try {
        // Any version other than 0 leaves the tables as they are, including a higher one from
        // another program.
        if (schemaVersion(database) == 0)
            createSchema(database);
    } catch (const SqliteError& error) {
        // Errors from reading the version come through here too, with the same words in front.
        throw SqliteError(std::string("Failed to create schema: ") + error.what(), error.kind);
    }
    return database;
}
