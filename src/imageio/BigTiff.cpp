/*
 * Rewrites the first page of a BigTIFF file as a plain TIFF file in the same byte order, without
 * the fields that point to pixels or other pages. The result grows in one string: a directory's
 * long values and subdirectories are appended before the directory itself, since it must hold
 * their places. So the first directory comes last, and its place is filled into the header at the
 * end. Every read is checked against the input's bounds, and one beyond them throws.
 */
#include "imageio/BigTiff.h"

#include <QtEndian>
#include <algorithm>
#include <array>
#include <cstdint>
#include <stdexcept>

namespace {
using namespace std::string_literals;
using namespace std::string_view_literals;

enum FieldType : uint16_t { Long = 4, SignedLong = 9, Long8 = 16, SignedLong8 = 17, Directory8 = 18 };
/// By their type's number.
constexpr std::array<uint64_t, 19> valueSizes = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8, 4, 0, 0, 8, 8, 8};

/// Where EXIF, GPS and interoperability data lie.
constexpr std::array<uint16_t, 3> directoryTags = {0x8769, 0x8825, 0xA005};
/// Places and sizes of pixels, and of other pages.
constexpr std::array<uint16_t, 7> pixelTags = {273, 279, 324, 325, 330, 513, 514};

class Converter {
public:
    explicit Converter(std::string_view big)
        : m_big(big)
        , m_isBigEndian(big.starts_with("MM")) {}

    std::string convert() {
        m_plain = m_isBigEndian ? "MM\0*"s : "II*\0"s;
        put<uint32_t>(m_plain, 0);
        constexpr size_t firstDirectoryAt = 4, bigDirectoryAt = 8;
        const uint32_t first = convertDirectory(get<uint64_t>(bigDirectoryAt), 0);
        std::string place;
        put(place, first);
        return m_plain.replace(firstDirectoryAt, place.size(), place);
    }

private:
    std::string_view bytesAt(uint64_t place, uint64_t size) const {
        // Subtracting instead of adding keeps a huge place or size from wrapping around and
        // passing the check.
        if (place > m_big.size() || size > m_big.size() - place)
            throw std::out_of_range("a field lies outside of the file");
        return m_big.substr(place, size);
    }

    template <class Number>
    Number get(uint64_t place) const {
        const char* const bytes = bytesAt(place, sizeof(Number)).data();
        return m_isBigEndian ? qFromBigEndian<Number>(bytes) : qFromLittleEndian<Number>(bytes);
    }

    template <class Number>
    void put(std::string& to, Number value) const {
        std::array<char, sizeof(Number)> bytes;
        m_isBigEndian ? qToBigEndian(value, bytes.data()) : qToLittleEndian(value, bytes.data());
        to.append(bytes.data(), bytes.size());
    }

    uint32_t append(const std::string& bytes) {
        // Fields may share their values, but not to make a giant of a small file.
        if (m_plain.size() + bytes.size() > m_big.size())
            throw std::out_of_range("the fields hold more than the file");
        const size_t place = m_plain.size();
        m_plain += bytes;
        // Places in a TIFF file are even: 13 bytes are padded to 14.
        m_plain.resize((m_plain.size() + 1) & ~size_t{1});
        return static_cast<uint32_t>(place);
    }

    uint32_t convertDirectory(uint64_t place, int depth) {
        constexpr uint64_t fieldSize = 20;
        const auto count = get<uint64_t>(place);
        std::string fields;
        uint16_t converted = 0;
        // A plain directory counts its fields in 16 bits. A skipped field adds 0 to the count and
        // nothing to the fields, so both agree.
        for (uint64_t i = 0; i < std::min<uint64_t>(count, UINT16_MAX); ++i)
            converted += convertField(place + sizeof(count) + i * fieldSize, depth, fields);
        std::string directory;
        put(directory, converted);
        directory += fields;
        // A next directory of 0 ends the file's chain after this page.
        put<uint32_t>(directory, 0);
        return append(directory);
    }

    // Appends 12 bytes to the fields and returns true, or leaves them alone and returns false.
    // Three Long8 values take 24 bytes, so they are read from elsewhere in the file; cut to 12
    // bytes they still exceed 4 and are appended. A single one lies inside the field in both
    // forms.
    bool convertField(uint64_t place, int depth, std::string& fields) {
        constexpr int mostDepth = 2;
        const auto tag = get<uint16_t>(place);
        auto type = get<uint16_t>(place + 2);
        const auto count = get<uint64_t>(place + 4);
        if (std::ranges::count(pixelTags, tag) || type >= valueSizes.size() || count > m_big.size())
            return false;
        // Can't overflow, as the count is no larger than the file.
        const uint64_t size = valueSizes[type] * count;
        const uint64_t valuesAt = size <= 8 ? place + 12 : get<uint64_t>(place + 12);
        std::string values;
        if (std::ranges::count(directoryTags, tag)) {
            // Directories that point to each other in a circle end here.
            if (depth == mostDepth)
                return false;
            put(values, convertDirectory(type == Long ? get<uint32_t>(valuesAt) : get<uint64_t>(valuesAt),
                                         depth + 1));
            type = Long;
        } else if (type >= Long8) {
            // The low 32 bits serve signed values too: -1 stays -1.
            for (uint64_t i = 0; i < count; ++i)
                put(values, static_cast<uint32_t>(get<uint64_t>(valuesAt + i * 8)));
            type = type == SignedLong8 ? SignedLong : Long;
        } else
            values = bytesAt(valuesAt, size);

        put(fields, tag);
        put(fields, type);
        put(fields, static_cast<uint32_t>(count));
        if (values.size() > 4) {
            const uint32_t at = append(values);
            values.clear();
            put(values, at);
        }
        // Shorter values stand at the front in either byte order: one of 2 bytes is followed by
        // two zeros.
        values.resize(4);
        fields += values;
        return true;
    }

    const std::string_view m_big;
    const bool m_isBigEndian;
    std::string m_plain;
};
} // namespace

// The suffix keeps the whole literal; as a plain C string, the second would end at its NUL, after
// "MM".
bool isBigTiff(std::string_view file) {
    return file.starts_with("II+\0"sv) || file.starts_with("MM\0+"sv);
}

std::string toPlainTiff(std::string_view bigTiff) {
    return Converter(bigTiff).convert();
}
