#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

/// Carries SQLite's own message.
class SqliteError : public std::runtime_error {
public:
    enum class Kind { Damaged, NotWritable, Other };

    SqliteError(const std::string& message, Kind theKind)
        : std::runtime_error(message)
        , kind(theKind) {}

    const Kind kind;
};

/// One connection, which waits up to five seconds for others to release the file.
class SqliteDatabase {
public:
    enum class Access { ReadOnly, ReadWrite, Unchanging };

    /// With `ReadWrite` a missing file is created; where it can't be written, it opens for reading.
    /// `Unchanging` reads where SQLite can't make the files it needs beside it: nobody may write meanwhile.
    SqliteDatabase(const std::string& path, Access access);

    /// Runs statements that return no rows.
    void exec(const std::string& sql);

    /// Whether statements wait from now on while others hold the file.
    void setPatient(bool patient);

    bool isReadOnly() const;
    /// How many rows the last statement inserted, updated or deleted.
    int changedRows() const;
    /// Like replaceFile, with all that a database in memory holds.
    bool save(const std::string& path) const;

    sqlite3* handle() const { return m_handle.get(); }

private:
    struct Close {
        void operator()(sqlite3* handle) const;
    };
    std::unique_ptr<sqlite3, Close> m_handle;
};

/// Keeps all connections away from a database file, also those of other processes, whether or not the file is
/// damaged. Throws when one has it open.
class SqliteFileLock {
public:
    explicit SqliteFileLock(const std::string& path);
    ~SqliteFileLock();
    SqliteFileLock(const SqliteFileLock&) = delete;
    SqliteFileLock& operator=(const SqliteFileLock&) = delete;

private:
    const int m_descriptor;
};

/// Each value is null, an integer or a text.
using SqliteRow = std::vector<std::variant<std::monostate, std::int64_t, std::string>>;

/// The text of a statement doesn't fit the database.
class SqlitePrepareError : public SqliteError {
    using SqliteError::SqliteError;
};

/// A prepared statement with its parameters bound: integers, texts and, as byte vectors, blobs.
class SqliteStatement {
public:
    template <class... Values>
    SqliteStatement(const SqliteDatabase& database, std::string_view sql, const Values&... values)
        : m_handle(prepare(database, sql)) {
        bindAll(values...);
    }

    /// Runs it once more, with other values.
    template <class... Values>
    void restart(const Values&... values) {
        reset();
        bindAll(values...);
    }
    void restartWithRow(const SqliteRow& row);

    /// Moves to the next row; false when there is none left.
    bool step();

    std::int64_t integer(int column) const;
    std::string text(int column) const;
    std::vector<std::uint8_t> blob(int column) const;

private:
    struct Finalize {
        void operator()(sqlite3_stmt* handle) const;
    };
    using Handle = std::unique_ptr<sqlite3_stmt, Finalize>;

    static Handle prepare(const SqliteDatabase& database, std::string_view sql);
    void reset();
    template <class... Values>
    void bindAll(const Values&... values) {
        int index = 0;
        (bind(++index, values), ...);
    }
    void bind(int index, std::integral auto value) { bindInteger(index, static_cast<std::int64_t>(value)); }
    void bind(int index, std::string_view text);
    void bind(int index, const std::vector<std::uint8_t>& blob);
    void bind(int index, std::monostate);
    void bindInteger(int index, std::int64_t value);
    void check(int result) const;

    Handle m_handle;
};

/// Takes the write lock at once; undoes everything unless `commit` succeeded.
class SqliteTransaction {
public:
    explicit SqliteTransaction(SqliteDatabase& database);
    ~SqliteTransaction();
    SqliteTransaction(const SqliteTransaction&) = delete;
    SqliteTransaction& operator=(const SqliteTransaction&) = delete;

    void commit();
    bool isCommitted() const { return m_committed; }

private:
    SqliteDatabase& m_database;
    bool m_committed = false;
};
