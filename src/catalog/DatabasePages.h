#pragma once

#include "app/Sqlite.h"

#include <functional>

/// The rows that lie on the pages of a database file and in the changes that wait beside it, read without
/// SQLite. That trusts the file's length, its schema and the way from page to page, which damage may have
/// changed. Here each page is read by itself, and once, so the work ends whatever the file holds.
class DatabasePages {
public:
    /// Throws when the file can't be read to its end.
    explicit DatabasePages(const std::string& path);
    DatabasePages(const DatabasePages&) = delete;
    DatabasePages& operator=(const DatabasePages&) = delete;

    enum class Kind { Tables, Indexes };
    /// Of all tables or indexes, whose names it doesn't know. The row's id, which an index has of its table,
    /// comes last; those of a table come in its order.
    void forEachRow(Kind kind, const std::function<void(SqliteRow& row)>& take) const;

private:
    void addWaitingChanges();

    const std::string m_file;
    const std::string m_changes;
    std::vector<std::string_view> m_pages; ///< the newest state of each
};
