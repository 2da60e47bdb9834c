#include "app/JsonDocument.h"

#include <algorithm>
#include <charconv>

void refuseExtremeNumbers(const std::string& text) {
    constexpr std::size_t tableEnd = 348; // the smallest power of ten that the library knows
    for (std::size_t i = 0; (i = text.find_first_of("\"0123456789", i)) < text.size();) {
        if (text[i] == '"') {
            while (++i < text.size() && text[i] != '"')
                i += text[i] == '\\';
            ++i;
            continue;
        }
        const std::size_t end = std::min(text.find_first_not_of("0123456789.eE+-", i), text.size());
        const std::size_t power = std::min(text.find_first_of("eE", i), end);
        int exponent = 0;
        if (power != end)
            std::from_chars(text.data() + power + 1, text.data() + end, exponent);
        if (end - i + static_cast<std::size_t>(std::max(-exponent, 0)) > tableEnd)
            throw cereal::Exception("JSON Parsing failed - number out of range");
        i = end;
    }
}
