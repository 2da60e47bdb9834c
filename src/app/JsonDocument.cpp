/*
 * Looks through JSON text before it is parsed and throws if a number's length plus the size of its
 * exponent passes the table's end.
 */
#include "app/JsonDocument.h"

#include <algorithm>
#include <charconv>

namespace {
constexpr std::size_t tableEnd = 348; // the greatest power of ten, either way, that the library knows

/// The size of the exponent, whatever its sign.
std::size_t powerOfTen(std::string_view number) {
    const std::size_t mark = number.find_first_of("eE");
    if (mark == std::string_view::npos)
        return 0;
    const std::size_t digits = std::min(number.find_first_not_of("+-", mark + 1), number.size());
    std::size_t exponent = 0;
    const auto [end, error] =
        std::from_chars(number.data() + digits, number.data() + number.size(), exponent);
    // The cap keeps the caller's sum from overflowing, yet is high enough to have the number
    // refused.
    return error == std::errc::result_out_of_range ? tableEnd : std::min(exponent, tableEnd);
}
} // namespace

void refuseExtremeNumbers(const std::string& text) {
    for (std::size_t i = 0; (i = text.find_first_of("\"0123456789", i)) < text.size();) {
        if (text[i] == '"') {
            // A backslash also skips the character after it, so an escaped quote does not end the
            // string.
            while (++i < text.size() && text[i] != '"')
                i += text[i] == '\\';
            ++i;
            continue;
        }
        const std::size_t end = std::min(text.find_first_not_of("0123456789.eE+-", i), text.size());
        // "1e5" gives 3 + 5 and passes; "1e-400" gives 6 + 348 and throws.
        if (end - i + powerOfTen({text.data() + i, end - i}) > tableEnd)
            throw cereal::Exception("JSON Parsing failed - number out of range");
        i = end;
    }
}
