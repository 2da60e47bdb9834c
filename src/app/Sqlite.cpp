/*
 * Wraps SQLite connections, statements, transactions and a file lock in objects that release what
 * they hold, with exceptions that carry a message and a kind. A statement is prepared on a
 * database, gets its values through bind, steps through its rows while the column readers copy
 * them out, and is reset before new values. Statements and transactions use the database's
 * connection, so it has to outlive them.
 */
#include "app/Sqlite.h"

#include "app/Files.h"

#include <QUrl>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

namespace {
SqliteError::Kind kindOf(int result) {
    // Its low byte is that of SQLITE_IOERR, so it has to be caught before the mask below makes it
    // NotWritable.
    if (result == SQLITE_IOERR_CORRUPTFS) // the disk refuses to read a block
        return SqliteError::Kind::Damaged;
    switch (result & 0xFF) {
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
        return SqliteError::Kind::Damaged;
    case SQLITE_CANTOPEN:
    case SQLITE_FULL:
    case SQLITE_IOERR:
    case SQLITE_PERM:
    case SQLITE_READONLY:
        return SqliteError::Kind::NotWritable;
    default:
        return SqliteError::Kind::Other;
    }
}

/// A copy, since another thread's next use of the connection ends the original.
template <class Error = SqliteError>
Error lastError(sqlite3* connection) {
    // Held across both calls, so that no other thread comes between them and the message and the
    // code tell of the same error.
    sqlite3_mutex* const lock = sqlite3_db_mutex(connection);
    sqlite3_mutex_enter(lock);
    Error error(sqlite3_errmsg(connection), kindOf(sqlite3_extended_errcode(connection)));
    sqlite3_mutex_leave(lock);
    return error;
}

int openFlags(SqliteDatabase::Access access) {
    switch (access) {
    case SqliteDatabase::Access::ReadWrite:
        return SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    case SqliteDatabase::Access::Unchanging:
        return SQLITE_OPEN_READONLY | SQLITE_OPEN_URI;
    default:
        return SQLITE_OPEN_READONLY;
    }
}

std::string nameFor(const std::string& path, SqliteDatabase::Access access) {
    if (access != SqliteDatabase::Access::Unchanging)
        return path;
    // QUrl encodes what would end the path early: a?b becomes a%3Fb.
    QUrl url = QUrl::fromLocalFile(QString::fromStdString(path));
    // With this SQLite takes no locks and doesn't look for changes, so the file must stay as it is
    // while it is open.
    url.setQuery(QStringLiteral("immutable=1"));
    return url.toEncoded().toStdString();
}
} // namespace

SqliteDatabase::SqliteDatabase(const std::string& path, Access access) {
    sqlite3* opened = nullptr;
    const int result = sqlite3_open_v2(nameFor(path, access).c_str(), &opened,
                                       openFlags(access) | SQLITE_OPEN_FULLMUTEX, nullptr);
    // SQLite hands out a connection even when opening fails. Owned before the check, it is closed
    // when the constructor throws; it is null only when there was no memory for it.
    m_handle.reset(opened);
    if (result != SQLITE_OK)
        throw opened ? lastError(opened) : SqliteError(sqlite3_errstr(result), kindOf(result));
    setPatient(true);
}

void SqliteDatabase::exec(const std::string& sql) {
    if (sqlite3_exec(handle(), sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        throw lastError(handle());
}

void SqliteDatabase::setPatient(bool patient) {
    // Milliseconds to wait for another connection's lock; with 0 a busy database fails at once.
    sqlite3_busy_timeout(handle(), patient ? 5000 : 0);
}

bool SqliteDatabase::isReadOnly() const {
    return sqlite3_db_readonly(handle(), "main") == 1;
}

int SqliteDatabase::changedRows() const {
    return sqlite3_changes(handle());
}

bool SqliteDatabase::save(const std::string& path) const {
    sqlite3_int64 size = 0;
    const std::unique_ptr<unsigned char, decltype(&sqlite3_free)> bytes(
        sqlite3_serialize(handle(), "main", &size, 0), sqlite3_free);
    return bytes &&
           replaceFile(path, {reinterpret_cast<const char*>(bytes.get()), static_cast<std::size_t>(size)});
}

void SqliteDatabase::Close::operator()(sqlite3* handle) const {
    sqlite3_close(handle);
}

SqliteFileLock::SqliteFileLock(const std::string& path)
    : m_descriptor(open(path.c_str(), O_RDWR | O_CLOEXEC)) {
    // Where SQLite's own locks lie, whoever has the file open keeps a part of them.
    struct flock all {};
    all.l_type = F_WRLCK;
    all.l_whence = SEEK_SET;
    // SQLite's pending byte lies here at 1 GiB, followed by the reserved byte and 510 shared ones:
    // 1 + 1 + 510 = 512.
    all.l_start = 0x40000000;
    all.l_len = 512;
    // The lock belongs to this opening of the file and not to the process, so it also conflicts
    // with connections in the same process. It doesn't wait.
    if (m_descriptor >= 0 && fcntl(m_descriptor, F_OFD_SETLK, &all) == 0)
        return;
    // Taken before close, which may change errno.
    const std::string reason = std::strerror(errno);
    if (m_descriptor >= 0)
        close(m_descriptor);
    throw SqliteError("The file can't be locked: " + reason, SqliteError::Kind::Other);
}

SqliteFileLock::~SqliteFileLock() {
    close(m_descriptor);
}

SqliteStatement::Handle SqliteStatement::prepare(const SqliteDatabase& database, std::string_view sql) {
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(database.handle(), sql.data(), static_cast<int>(sql.size()), &statement,
                           nullptr) != SQLITE_OK)
        throw lastError<SqlitePrepareError>(database.handle());
    return Handle(statement);
}

bool SqliteStatement::step() {
    const int result = sqlite3_step(m_handle.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        check(result);
    return result == SQLITE_ROW;
}

void SqliteStatement::restartWithRow(const SqliteRow& row) {
    // SQLite refuses new values for a statement that is still stepping. Parameters count from 1,
    // hence the increment first; a shorter row leaves the old values in the rest.
    reset();
    for (int index = 0; const auto& value : row)
        std::visit([&](const auto& content) { bind(++index, content); }, value);
}

std::int64_t SqliteStatement::integer(int column) const {
    return sqlite3_column_int64(m_handle.get(), column);
}

std::string SqliteStatement::text(int column) const {
    // The text has to be fetched before its length, since fetching may convert it. NULL gives an
    // empty string.
    const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(m_handle.get(), column));
    return text ? std::string(text, static_cast<size_t>(sqlite3_column_bytes(m_handle.get(), column)))
                : std::string();
}

std::vector<std::uint8_t> SqliteStatement::blob(int column) const {
    // SQLite returns null for an empty blob as well as for NULL; both become an empty vector.
    const auto* const bytes = static_cast<const std::uint8_t*>(sqlite3_column_blob(m_handle.get(), column));
    return bytes ? std::vector(bytes, bytes + sqlite3_column_bytes(m_handle.get(), column))
                 : std::vector<std::uint8_t>();
}

void SqliteStatement::reset() {
    sqlite3_reset(m_handle.get());
}

void SqliteStatement::bindInteger(int index, std::int64_t value) {
    check(sqlite3_bind_int64(m_handle.get(), index, value));
}

void SqliteStatement::bind(int index, std::monostate) {
    check(sqlite3_bind_null(m_handle.get(), index));
}

void SqliteStatement::bind(int index, std::string_view text) {
    // SQLITE_TRANSIENT makes SQLite copy the text, which may be gone by the next step.
    check(
        sqlite3_bind_text64(m_handle.get(), index, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

void SqliteStatement::bind(int index, const std::vector<std::uint8_t>& blob) {
    check(sqlite3_bind_blob64(m_handle.get(), index, blob.data(), blob.size(), SQLITE_TRANSIENT));
}

void SqliteStatement::check(int result) const {
    if (result != SQLITE_OK)
        throw lastError(sqlite3_db_handle(m_handle.get()));
}

void SqliteStatement::Finalize::operator()(sqlite3_stmt* handle) const {
    sqlite3_finalize(handle);
}

SqliteTransaction::SqliteTransaction(SqliteDatabase& database)
    : m_database(database) {
    // IMMEDIATE takes the write lock now, so that waiting for other writers happens here and not
    // at the first write.
    m_database.exec("BEGIN IMMEDIATE");
}

// Calls SQLite directly, since exec could throw from a destructor.
SqliteTransaction::~SqliteTransaction() {
    // A failure that ended the transaction by itself leaves nothing to undo.
    if (!m_committed)
        sqlite3_exec(m_database.handle(), "ROLLBACK", nullptr, nullptr, nullptr);
}

void SqliteTransaction::commit() {
    m_database.exec("COMMIT");
    // Only after COMMIT succeeded: a busy database can refuse it and leave the transaction open,
    // for the destructor to roll back.
    m_committed = true;
}
