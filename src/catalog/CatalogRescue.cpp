#include "catalog/CatalogRescue.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "app/Log.h"
#include "catalog/CatalogDatabase.h"
#include "catalog/DatabasePages.h"

#include <QObject>
#include <algorithm>
#include <ctime>
#include <filesystem>
#include <limits>
#include <map>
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
constexpr std::size_t ratingColumn = 6;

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

/// An entry tells its path as a whole and in parts, and its hash as the id. One may be damaged.
bool mendPath(SqliteRow& entry) {
    const fs::path joined = fs::path(textOf(entry[3])) / textOf(entry[2]);
    for (const std::string& path : {textOf(entry[1]), joined.string()}) {
        const SqliteRow parts = partsOf(path);
        const bool isRight =
            parts[0] == entry[0] || std::equal(parts.begin() + 1, parts.end(), entry.begin() + 1);
        if (isRight && !path.empty()) {
            std::ranges::copy(parts, entry.begin());
            return true;
        }
    }
    return false;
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

bool mendRow(SqliteRow& row, const Table& table) {
    if (&table == tables && !mendPath(row))
        return false;
    for (std::size_t column = 0; column < row.size(); ++column)
        if (!mendValue(row[column], table.columns[column]))
            return false;
    return true;
}

/// Returns the ids that whole entries have as rows.
std::unordered_set<std::int64_t> copyTables(const DatabasePages& damaged, const SqliteDatabase& renewed) {
    std::map<std::size_t, std::pair<const Table*, SqliteStatement>> targets;
    for (const Table& table : tables) {
        std::string places = "?";
        for (std::size_t column = 1; column < table.columns.size(); ++column)
            places += ", ?";
        // A damaged tree may have pages twice.
        const std::string insert =
            "INSERT OR IGNORE INTO " + std::string(table.name) + " VALUES (" + places + ")";
        targets.emplace(table.columns.size(), std::pair(&table, SqliteStatement(renewed, insert)));
    }
    std::unordered_set<std::int64_t> entries;
    damaged.forEachRow(DatabasePages::Kind::Tables, [&](SqliteRow& row) {
        const std::int64_t rowId = numberOf(row.back());
        row.pop_back();
        const auto target = targets.find(row.size());
        if (target == targets.end())
            return;
        auto& [table, insert] = target->second;
        if (!mendRow(row, *table))
            return;
        insert.restartWithRow(row);
        insert.step();
        if (table == tables && numberOf(row[ratingColumn]) >= 0)
            entries.insert(rowId);
    });
    return entries;
}

/// What the indexes know of rows that are lost.
struct IndexedValues {
    IndexedValues(const DatabasePages& damaged, const std::unordered_set<std::int64_t>& knownEntries) {
        damaged.forEachRow(DatabasePages::Kind::Indexes, [&](SqliteRow& row) {
            const std::int64_t rowId = numberOf(row.back());
            const bool isOfOneColumn = row.size() == 2;
            if (isOfOneColumn && knownEntries.contains(rowId))
                return;
            const std::int64_t number = numberOf(row.front());
            if (std::string text = textOf(row.front()); isId(text))
                ids.insert(std::move(text));
            else if (isOfOneColumn && !text.empty())
                paths.emplace_back(std::move(text), rowId);
            else if (isOfOneColumn && number > 0 && number <= 5)
                ratings[rowId] = number;
        });
    }
    std::unordered_set<std::string> ids;
    std::vector<std::pair<std::string, std::int64_t>> paths; ///< of folders as well; with the row's id
    std::unordered_map<std::int64_t, std::int64_t> ratings;  ///< by the row's id
};

/// Without an entry, its snapshots and places in projects would be lost too.
void restoreEntries(const IndexedValues& known, const SqliteDatabase& renewed) {
    SqliteStatement insert(
        renewed, "INSERT INTO entries (id, path, filename, directory, rating) VALUES (?, ?, ?, ?, ?) "
                 "ON CONFLICT DO UPDATE SET rating = excluded.rating WHERE rating IS NULL");
    for (const auto& [path, rowId] : known.paths) {
        SqliteRow entry = partsOf(path);
        // Folders have no id.
        if (!known.ids.contains(textOf(entry[0])))
            continue;
        const auto rating = known.ratings.find(rowId);
        entry.emplace_back(rating == known.ratings.end() ? 0 : rating->second);
        insert.restartWithRow(entry);
        insert.step();
    }
}

/// The images of a project have edits of their own, which shall not be lost with its name.
void restoreProjects(const IndexedValues& known, const SqliteDatabase& renewed) {
    std::vector<std::string> lost;
    for (SqliteStatement ids(renewed, "SELECT DISTINCT project_id FROM project_entries "
                                      "WHERE project_id NOT IN (SELECT id FROM projects)");
         ids.step();)
        lost.push_back(ids.text(0));
    const std::string name = QObject::tr("Restored Project").toStdString();
    for (const std::string& id : lost)
        if (known.ids.contains(id))
            SqliteStatement(renewed, "INSERT INTO projects (id, name) VALUES (?, ?)", id, name).step();
}

void logCounts(const SqliteDatabase& renewed) {
    for (const Table& table : tables) {
        SqliteStatement count(renewed, std::string("SELECT COUNT(*) FROM ") + table.name);
        count.step();
        Logger::log(LogLevel::Info, LogCategory::Catalog, "Read from the damaged catalog:", table.name,
                    count.integer(0));
    }
}

/// In memory, with all that can be read.
SqliteDatabase renewedDatabase(const std::string& path) {
    const DatabasePages damaged(path);
    SqliteDatabase renewed = openCatalogDatabase(":memory:");
    // Of what belongs together, either may come first.
    renewed.exec("PRAGMA foreign_keys = OFF");
    SqliteTransaction transaction(renewed);
    const IndexedValues known(damaged, copyTables(damaged, renewed));
    restoreEntries(known, renewed);
    restoreProjects(known, renewed);
    renewed.exec("DELETE FROM snapshots WHERE entry_id NOT IN (SELECT id FROM entries);"
                 "DELETE FROM project_entries WHERE entry_id NOT IN (SELECT id FROM entries)"
                 " OR project_id NOT IN (SELECT id FROM projects)");
    transaction.commit();
    logCounts(renewed);
    return renewed;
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
    fs::remove(kept + walEnding);
    std::error_code noLinks;
    fs::create_hard_link(path, kept, noLinks);
    if (noLinks && !replaceFile(kept, RegularFile(path).readAroundBadBlocks()))
        throw std::runtime_error("The damaged catalog can't be kept");
    if (fileExists(path + walEnding))
        fs::rename(path + walEnding, kept + walEnding);
    fs::remove(path + "-shm");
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
    if (!renewedDatabase(path).save(renewed))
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
