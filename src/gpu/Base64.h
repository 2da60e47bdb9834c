#pragma once

#include <string>
#include <string_view>

namespace orvitone {

/// CR LF follows every `lineLength` characters (in whole groups of four) and the last one.
std::string base64_encode(std::string_view bytes, std::size_t lineLength);

/// Skips whatever isn't of the alphabet.
std::string base64_decode(std::string_view text);

} // namespace orvitone
