/*
 * Decodes rows straight from the bytes of an SQLite file and its write-ahead log. The constructor
 * cuts the file into pages and then lays the log's committed pages over them, so forEachRow sees
 * the newest state. That collects the cells of all fitting pages, joins each with its overflow
 * pages and decodes the result; a row that doesn't come out exactly is skipped. Pages and cells
 * are views into the two strings the object holds, which must therefore stay unchanged and in
 * place.
 */
#include "catalog/DatabasePages.h"

#include "app/Files.h"

#include <algorithm>
#include <bit>
#include <map>
#include <optional>
#include <ranges>

// The format is described at https://www.sqlite.org/fileformat2.html.

namespace {
/// SQLite's own choice, which nothing changes. The file's first page tells it too, but may be damaged.
constexpr std::size_t pageSize = 4096;

/// The first byte of pages with rows.
enum PageType : std::uint64_t { indexBranch = 2, indexLeaf = 10, tableLeaf = 13 };

/// Takes numbers and texts from the front of some bytes. Where they end too early, `isWhole` tells.
class Bytes {
public:
    // Only a view: the bytes must outlive this object and what it hands out.
    explicit Bytes(std::string_view bytes)
        : m_rest(bytes) {}

    std::string_view take(std::uint64_t size) {
        // Once false it stays false, so callers can read several values and ask once at the end.
        // Taking too much gives what is left and doesn't throw.
        m_isWhole = m_isWhole && size <= m_rest.size();
        const std::string_view taken = m_rest.substr(0, size);
        m_rest.remove_prefix(taken.size());
        return taken;
    }
    // The highest byte comes first: 01 02 gives 258. Past the end it is 0.
    std::uint64_t number(std::size_t size) {
        std::uint64_t number = 0;
        for (const char byte : take(size))
            number = number << 8 | static_cast<unsigned char>(byte);
        return number;
    }
    /// Of one to nine bytes, each but the ninth with a sign whether another one follows.
    std::uint64_t shortNumber() {
        // Seven bits come from each of the first eight bytes and all eight from the ninth, 64 in
        // total. For example, 81 00 gives 1 << 7 | 0 = 128. At the end of the bytes the 0 from
        // number() ends the loop.
        std::uint64_t result = 0;
        for (int i = 0; i < 8; ++i) {
            const std::uint64_t byte = number(1);
            result = result << 7 | (byte & 127);
            if (byte < 128)
                return result;
        }
        return result << 8 | number(1);
    }
    std::string_view rest() const { return m_rest; }
    bool isWhole() const { return m_isWhole; }

private:
    std::string_view m_rest;
    bool m_isWhole = true;
};

// Moves the number's top bit to bit 63 and back, which copies the sign: FF of one byte becomes -1,
// 7F stays 127. The size must be 1 to 8, as a shift by 64 is undefined.
std::int64_t withSign(std::uint64_t number, std::size_t size) {
    const std::size_t unused = 64 - 8 * size;
    return static_cast<std::int64_t>(number << unused) >> unused;
}

/// Nothing when it can't be a row of texts and integers.
std::optional<SqliteRow> readRow(std::string_view payload) {
    // The header's size counts its own bytes as well, so the values begin right at that offset. 03
    // 01 0F 05 41 has a header of three bytes: type 1 takes the byte 05, type 15 a text of (15 -
    // 13) / 2 = 1 byte, which gives 5 and "A".
    const std::uint64_t headerSize = Bytes(payload).shortNumber();
    Bytes types(payload.substr(0, headerSize));
    Bytes values(payload.substr(types.rest().size()));
    types.shortNumber();
    SqliteRow row;
    // Each type takes at least one byte, so this is enough for all columns and the row id that
    // forEachRow adds.
    row.reserve(types.rest().size() + 1);
    while (!types.rest().empty()) {
        // Indexed by type: 5 has six bytes and 6 has eight. Types 8 and 9 are the numbers 0 and 1
        // without any bytes. Floating point (7) and blobs (even, from 12) make the row fail.
        constexpr std::size_t sizes[] = {0, 1, 2, 3, 4, 6, 8};
        const std::uint64_t type = types.shortNumber();
        if (type == 0)
            row.emplace_back();
        else if (type < std::size(sizes))
            row.emplace_back(withSign(values.number(sizes[type]), sizes[type]));
        else if (type == 8 || type == 9)
            row.emplace_back(static_cast<std::int64_t>(type - 8));
        else if (type > 12 && type % 2 == 1)
            row.emplace_back(std::string(values.take((type - 13) / 2)));
        else
            return {};
    }
    // Header and values must both be used up exactly. Bytes left over show damage just as missing
    // ones do.
    const bool isRow = types.isWhole() && values.isWhole() && values.rest().empty() && !row.empty();
    return isRow ? std::optional(std::move(row)) : std::nullopt;
}

/// With which SQLite ends every change that waits.
class Checksum {
public:
    // The sums carry on from call to call and wrap at 32 bits, as the format wants. Words go in
    // pairs, so the size must be a multiple of 8.
    void add(std::string_view bytes) {
        for (Bytes rest(bytes); !rest.rest().empty();) {
            m_first += word(rest) + m_second;
            m_second += word(rest) + m_first;
        }
    }
    bool operator==(std::string_view stored) const {
        return Bytes(stored).number(8) == (std::uint64_t{m_first} << 32 | m_second);
    }

private:
    static std::uint32_t word(Bytes& bytes) {
        // The log's magic number accepted below means sums over little-endian words, while
        // number() reads big-endian.
        return std::byteswap(static_cast<std::uint32_t>(bytes.number(4)));
    }

    std::uint32_t m_first = 0;
    std::uint32_t m_second = 0;
};

/// How much of a row lies on its own page.
std::uint64_t sizeOnPage(std::uint64_t size, PageType type) {
    // With pages of 4096 bytes, least is 489 and most is 4061 for tables or 1002 for indexes. A
    // table row of 5000 bytes keeps 489 + 4511 % 4092 = 908 here, and the other 4092 fill one
    // overflow page exactly. An index row of 2000 would need all 2000 here, so it keeps 489.
    constexpr std::uint64_t least = (pageSize - 12) * 32 / 255 - 23;
    const std::uint64_t most = type == tableLeaf ? pageSize - 35 : (pageSize - 12) * 64 / 255 - 23;
    if (size <= most)
        return size;
    const std::uint64_t fitting = least + (size - least) % (pageSize - 4);
    return fitting <= most ? fitting : least;
}

/// The place of a row.
struct Cell {
    std::int64_t rowId = 0; ///< only in tables
    std::uint64_t size = 0;
    std::string_view start;
    std::uint64_t nextPage = 0; ///< has more of it, when `start` isn't all
};

std::optional<Cell> readCell(std::string_view bytes, PageType type) {
    Bytes rest(bytes);
    // Cells of a branch begin with the number of a child page, which isn't needed as every page is
    // visited anyway.
    if (type == indexBranch)
        rest.take(4);
    Cell cell;
    cell.size = rest.shortNumber();
    if (type == tableLeaf)
        cell.rowId = static_cast<std::int64_t>(rest.shortNumber());
    cell.start = rest.take(sizeOnPage(cell.size, type));
    if (cell.start.size() < cell.size)
        cell.nextPage = rest.number(4);
    return rest.isWhole() ? std::optional(cell) : std::nullopt;
}

void addCells(std::string_view page, DatabasePages::Kind kind, std::vector<Cell>& cells) {
    Bytes header(page);
    const auto type = static_cast<PageType>(header.number(1));
    // Branches of a table hold no rows, but those of an index hold rows that are in none of its
    // leaves.
    if (kind == DatabasePages::Kind::Tables ? type != tableLeaf : type != indexLeaf && type != indexBranch)
        return;
    header.take(2);
    const std::uint64_t count = header.number(2);
    // A branch has four more header bytes for its last child. The cells' offsets follow, two bytes
    // each.
    header.take(type == indexBranch ? 7 : 3);
    for (std::uint64_t i = 0; i < count && header.isWhole(); ++i)
        if (const auto cell = readCell(page.substr(std::min(header.number(2), page.size())), type))
            cells.push_back(*cell);
}
} // namespace

DatabasePages::DatabasePages(const std::string& path)
    : m_file(RegularFile(path).readAroundBadBlocks())
    , m_changes(RegularFile(path + "-wal").readAroundBadBlocks()) {
    if (m_file.empty())
        throw std::runtime_error("Most of it can't be read");
    for (std::size_t start = 0; start < m_file.size(); start += pageSize)
        m_pages.push_back(std::string_view(m_file).substr(start, pageSize));
    // Must come after the file's own pages, which it replaces.
    addWaitingChanges();
}

void DatabasePages::addWaitingChanges() {
    constexpr std::uint64_t magicNumber = 0x377f0682;
    Bytes changes(m_changes);
    Bytes header(changes.take(32));
    Checksum sum;
    sum.add(header.rest().substr(0, 24));
    if (header.number(4) != magicNumber)
        return;
    header.take(12);
    const std::string_view salt = header.take(8);
    // The salt marks the frames of this log, and the sum over the first 24 bytes continues into
    // the first frame.
    if (sum != header.rest())
        return;

    // Pages wait here until their transaction's last one; without that they are dropped.
    std::map<std::uint64_t, std::string_view> changed;
    while (!changes.rest().empty()) {
        const std::string_view start = changes.take(24);
        const std::string_view page = changes.take(pageSize);
        // SQLite reuses the log from its start, so frames with another salt are left from earlier.
        // As each sum builds on the one before, nothing after a wrong one can be checked.
        if (!changes.isWhole() || start.substr(8, 8) != salt)
            return;
        sum.add(start.substr(0, 8));
        sum.add(page);
        if (sum != start.substr(16))
            return;
        Bytes numbers(start);
        // Pages count from 1. A 0 is raised to it, or the index below would wrap around.
        changed[std::max<std::uint64_t>(numbers.number(4), 1)] = page;
        // The last page of a transaction tells how many the file has then.
        if (numbers.number(4) > 0) {
            // Grows but never shrinks, so pages beyond the file's stated end are still read. Gaps
            // stay empty views, which hold no cells.
            m_pages.resize(std::max(m_pages.size(), changed.rbegin()->first));
            for (const auto& [number, content] : changed)
                m_pages[number - 1] = content;
            changed.clear();
        }
    }
}

void DatabasePages::forEachRow(Kind kind, const std::function<void(SqliteRow&)>& take) const {
    std::vector<Cell> cells;
    // The first one has the schema.
    for (const std::string_view page : m_pages | std::views::drop(1))
        addCells(page, kind, cells);
    if (kind == Kind::Tables)
        std::ranges::stable_sort(cells, {}, &Cell::rowId);
    // Damaged rows may lead round, or many of them to the same pages.
    std::vector<bool> isUsed(m_pages.size() + 1);
    // Page number 0 ends a chain, so it counts as used.
    isUsed[0] = true;
    for (const Cell& cell : cells) {
        std::string payload(cell.start);
        std::uint64_t number = cell.nextPage;
        // A chain also ends at a page that doesn't exist or that an earlier row took. The row is
        // then too short and is dropped below.
        while (payload.size() < cell.size && number < isUsed.size() && !isUsed[number]) {
            isUsed[number] = true;
            Bytes page(m_pages[number - 1]);
            // An overflow page begins with the number of the next one; up to 4092 bytes of the row
            // follow.
            number = page.number(4);
            payload += page.rest().substr(0, cell.size - payload.size());
        }
        auto row = payload.size() == cell.size ? readRow(payload) : std::nullopt;
        if (!row)
            continue;
        if (kind == Kind::Tables)
            row->emplace_back(cell.rowId);
        take(*row);
    }
}
