#pragma once

#include <cstdint>
#include <string>

// What can be told of a file without reading all of it.

/// As many bytes from the start on, if the file has them.
std::string readFileHead(const std::string& path, std::size_t most);

/// Another number once the file is written, or another one has got its name, be it of the same size and time;
/// 0 when there is none. Only good until the program ends.
std::uint64_t fileStamp(const std::string& path);
