#include "catalog/CatalogRescue.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "app/Log.h"
#include "catalog/CatalogDatabase.h"
#include "catalog/DatabasePages.h"

#include <QString>
#include <algorithm>
#include <ctime>
#include <filesystem>
#include <limits>
#include <unordered_map>
#include <unordered_set>

namespace fs = std::filesystem;

namespace {
/// Rows are known by their number of columns. Each column has a letter for what it holds: i an id, b an id or
/// nothing, t a text, n a number, s seconds since 1970, a digit a number up to it; p belongs to the path.
struct Table {
    const char* name;
    std::string_view columns;
};
constexpr Table tables[] = {{"entries", "ppppnn571bbbss"},
                            {"snapshots", "iitibs"},
                            {"projects", "ittbnss"},
                            {"project_entries", "iiibbbnss"}};

bool isId(const std::string& text) {
    return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == std::string::npos;
}

/// Empty when it is none.
std::string textOf(const SqliteRow::value_type& value) {
    const auto* const text = std::get_if<std::string>(&value);
    return text ? *text : std::string();
}

/// -1 when it is none.
std::int64_t numberOf(const SqliteRow::value_type& value) {
    const auto* const number = std::get_if<std::int64_t>(&value);
    return number ? *number : -1;
}

/// The columns of an entry that follow from its path.
SqliteRow partsOf(const std::string& path) {
    return {sha256Hex(path), path, fileNameOf(path), parentDirOf(path)};
}

/// An entry tells its path, its parts, and its hash as the id: two that agree are right.
bool mendPath(SqliteRow& entry) {
    const std::string id = textOf(entry[0]);
    const std::string path = textOf(entry[1]);
    const std::string joined = fs::path(textOf(entry[3])) / textOf(entry[2]);
    const bool isPathRight = path == joined || sha256Hex(path) == id;
    if (path.empty() || (!isPathRight && sha256Hex(joined) != id))
        return false;
    std::ranges::move(partsOf(isPathRight ? path : joined), entry.begin());
    return true;
}

/// Names have no control characters. What isn't UTF-8 becomes the sign for that by itself.
std::string readableText(const std::string& text) {
    QString readable = QString::fromStdString(text);
    for (QChar& character : readable)
        if (character < u' ')
            character = QChar::ReplacementCharacter;
    return readable.toStdString();
}

std::int64_t largestNumber(char column) {
    return column == 'n'   ? std::numeric_limits<std::int64_t>::max()
           : column == 's' ? std::time(nullptr)
                           : column - '0';
}

/// Replaces what can't be right by nothing. False when the row is worth nothing without it.
bool mendValue(SqliteRow::value_type& value, char column) {
    switch (column) {
    case 'p':
        return true;
    case 'i':
        return isId(textOf(value));
    case 'b':
        if (!isId(textOf(value)))
            value = std::monostate();
        return true;
    case 't':
        value = readableText(textOf(value));
        return true;
    default:
        if (const std::int64_t number = numberOf(value); number < 0 || number > largestNumber(column))
            value = column == 's' ? SqliteRow::value_type(std::int64_t{0}) : std::monostate();
        return true;
    }
}

void copyTables(const DatabasePages& damaged, const SqliteDatabase& renewed) {
    std::unordered_map<std::size_t, std::pair<const Table*, SqliteStatement>> inserts;
    for (const Table& table : tables) {
        std::string places = "?";
        for (std::size_t column = 1; column < table.columns.size(); ++column)
            places += ", ?";
        // A damaged tree may have pages twice.
        SqliteStatement insert(renewed, std::string("INSERT OR IGNORE INTO ") + table.name + " VALUES (" +
                                            places + ")");
        inserts.emplace(table.columns.size(), std::pair(&table, std::move(insert)));
    }
    damaged.forEachRow(DatabasePages::Kind::Tables, [&](const SqliteRow& found) {
        const auto target = inserts.find(found.size());
        if (target == inserts.end())
            return;
        auto& [table, insert] = target->second;
        SqliteRow row = found;
        if (table == tables && !mendPath(row))
            return;
        for (std::size_t column = 0; column < row.size(); ++column)
            if (!mendValue(row[column], table->columns[column]))
                return;
        insert.restartWithRow(row);
        insert.step();
    });
}

/// What the indexes know of rows that are lost.
struct IndexedValues {
    explicit IndexedValues(const DatabasePages& damaged) {
        damaged.forEachRow(DatabasePages::Kind::Indexes, [&](const SqliteRow& row) {
            const std::int64_t number = numberOf(row.front());
            if (const std::string text = textOf(row.front()); isId(text))
                ids.insert(text);
            else if (row.size() == 2 && number > 0 && number <= 5)
                ratings[numberOf(row.back())] = number;
        });
    }
    std::unordered_set<std::string> ids;
    std::unordered_map<std::int64_t, std::int64_t> ratings; ///< by the id of the row
};

/// Without an entry, its snapshots and places in projects would be lost too.
void restoreEntries(const DatabasePages& damaged, const IndexedValues& known, const SqliteDatabase& renewed) {
    SqliteStatement insert(
        renewed, "INSERT INTO entries (id, path, filename, directory, rating) VALUES (?, ?, ?, ?, ?) "
                 "ON CONFLICT DO UPDATE SET rating = excluded.rating WHERE rating IS NULL");
    damaged.forEachRow(DatabasePages::Kind::Indexes, [&](const SqliteRow& row) {
        const std::string path = textOf(row.front());
        // Folders are indexed as well, but have no id.
        if (row.size() != 2 || isId(path) || !known.ids.contains(sha256Hex(path)))
            return;
        SqliteRow entry = partsOf(path);
        const auto rating = known.ratings.find(numberOf(row.back()));
        entry.emplace_back(rating == known.ratings.end() ? 0 : rating->second);
        insert.restartWithRow(entry);
        insert.step();
    });
}

/// The images of a project have edits of their own, which shall not be lost with its name.
void restoreProjects(const IndexedValues& known, const SqliteDatabase& renewed) {
    std::vector<std::string> lost;
    for (SqliteStatement ids(renewed, "SELECT DISTINCT project_id FROM project_entries "
                                      "WHERE project_id NOT IN (SELECT id FROM projects)");
         ids.step();)
        lost.push_back(ids.text(0));
    for (const std::string& id : lost)
        if (known.ids.contains(id))
            SqliteStatement(renewed, "INSERT INTO projects (id, name) VALUES (?, 'Restored project')", id)
                .step();
}

void logCounts(const SqliteDatabase& renewed) {
    for (const Table& table : tables) {
        SqliteStatement count(renewed, std::string("SELECT COUNT(*) FROM ") + table.name);
        count.step();
        Logger::log(LogLevel::Info, LogCategory::Catalog, "Read from the damaged catalog:", table.name,
                    count.integer(0));
    }
}

/// A whole new file with all that can be read.
std::string renewedDatabase(const std::string& path) {
    const DatabasePages damaged(path);
    SqliteDatabase renewed = openCatalogDatabase(":memory:");
    // Of what belongs together, either may come first.
    renewed.exec("PRAGMA foreign_keys = OFF");
    SqliteTransaction transaction(renewed);
    copyTables(damaged, renewed);
    const IndexedValues known(damaged);
    restoreEntries(damaged, known, renewed);
    restoreProjects(known, renewed);
    renewed.exec("DELETE FROM snapshots WHERE entry_id NOT IN (SELECT id FROM entries);"
                 "DELETE FROM project_entries WHERE entry_id NOT IN (SELECT id FROM entries)"
                 " OR project_id NOT IN (SELECT id FROM projects)");
    transaction.commit();
    logCounts(renewed);
    return renewed.bytes();
}

constexpr char walEnding[] = "-wal";

/// Together with the changes that wait beside it.
void moveDatabase(const std::string& from, const std::string& to) {
    fs::rename(from, to);
    std::error_code missing;
    fs::rename(from + walEnding, to + walEnding, missing);
}

/// The database has its name until the new one takes it. But its changes must be gone by then: SQLite would
/// add them to the new one.
void keepDatabase(const std::string& path, const std::string& kept) {
    // A failing disk damages the next one as well, and the first holds the most.
    for (int number = 2; fileExists(kept); ++number)
        if (const std::string older = kept + std::to_string(number); !fileExists(older))
            moveDatabase(kept, older);
    std::error_code noLinks;
    fs::create_hard_link(path, kept, noLinks);
    if (noLinks && !replaceFile(kept, readFile(path)))
        throw std::runtime_error("The damaged catalog can't be kept");
    std::error_code missing;
    fs::rename(path + walEnding, kept + walEnding, missing);
    fs::remove(path + "-shm", missing);
}

/// Undoes that, also when the process ended before the new one had the name.
void takeBackDatabase(const std::string& path, const std::string& kept) {
    std::error_code missing;
    if (!fs::equivalent(path, kept, missing))
        return;
    fs::rename(kept + walEnding, path + walEnding, missing);
    fs::remove(kept);
}
} // namespace

void renewCatalogDatabase(const std::string& path) {
    const SqliteFileLock alone(path);
    const std::string kept = path + ".bad";
    takeBackDatabase(path, kept);
    const std::string renewed = path + ".new";
    if (!replaceFile(renewed, renewedDatabase(path)))
        throw std::runtime_error("The renewed catalog can't be written");
    try {
        keepDatabase(path, kept);
        fs::rename(renewed, path);
    } catch (const std::exception&) {
        takeBackDatabase(path, kept);
        fs::remove(renewed);
        throw;
    }
}
