#pragma once

#include <ctime>
#include <string>

namespace orvitone {

/// What follows the last backslash. A slash doesn't separate: use `fileNameOf` for a path of this system.
std::string get_file_name(const std::string& path);

/// What precedes the last ".".
std::string remove_extension(const std::string& name);

/// The time with which presets are stamped: UTC read as if it were local time. Stored presets carry it.
std::time_t utc_now();

} // namespace orvitone
