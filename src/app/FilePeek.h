#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

// What can be told of a file without reading all of it.

/// As many bytes from the start on, if the file has them.
std::string readFileHead(const std::string& path, std::size_t most);

struct FileState {
    std::uintmax_t bytes = 0;
    std::filesystem::file_time_type changed = std::filesystem::file_time_type::min();
    /// Another number once the file is written, or another one has got its name, be it of the same size and
    /// time; 0 when there is none. Only good until the program ends.
    std::uint64_t stamp = 0;
};
/// With one question to the file system, which may be slow.
FileState fileState(const std::string& path);
