#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The SHA-256 digest in 64 lowercase hexadecimal digits. The catalog stores it, so the form must not change.
std::string sha256Hex(std::string_view bytes);

/// 64-bit FNV-1a. File names and stored keys are made of it, so its values must never change.
constexpr std::uint64_t fnv1a64(std::string_view bytes) {
    std::uint64_t hash = 0xcbf29ce484222325;
    for (const char byte : bytes)
        hash = (hash ^ static_cast<unsigned char>(byte)) * 0x100000001b3;
    return hash;
}

/// The hash of a number's eight bytes, lowest first.
constexpr std::uint64_t fnv1a64(std::uint64_t number) {
    char bytes[8];
    for (char& byte : bytes) {
        byte = static_cast<char>(number);
        number >>= 8;
    }
    return fnv1a64(std::string_view(bytes, sizeof bytes));
}
