#include "gpu/Base64.h"

#include <algorithm>
#include <cstdint>

namespace orvitone {

static constexpr std::string_view alphabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string base64_encode(std::string_view bytes, std::size_t lineLength) {
    std::string text;
    std::size_t groupsInLine = 0;
    while (!bytes.empty()) {
        const std::string_view part = bytes.substr(0, 3);
        bytes.remove_prefix(part.size());
        std::uint32_t group = 0;
        for (std::size_t i = 0; i < 3; ++i)
            group = group << 8 | (i < part.size() ? static_cast<unsigned char>(part[i]) : 0);
        for (std::size_t i = 0; i < 4; ++i)
            text += i <= part.size() ? alphabet[group >> (18 - 6 * i) & 63] : '=';
        if (++groupsInLine >= lineLength / 4 || bytes.empty()) {
            text += "\r\n";
            groupsInLine = 0;
        }
    }
    return text;
}

std::string base64_decode(std::string_view text) {
    std::string bytes;
    std::uint32_t bits = 0;
    int count = 0;
    for (const char character : text) {
        const auto value = alphabet.find(character);
        if (value == alphabet.npos)
            continue;
        bits = bits << 6 | static_cast<std::uint32_t>(value);
        count += 6;
        if (count >= 8)
            bytes += static_cast<char>(bits >> (count -= 8));
    }
    return bytes;
}

} // namespace orvitone
