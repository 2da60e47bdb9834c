#pragma once

#include <string>
#include <string_view>

/// The SHA-256 digest in 64 lowercase hexadecimal digits. The catalog stores it, so the form must not change.
std::string sha256Hex(std::string_view bytes);
