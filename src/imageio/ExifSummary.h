#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

/// What the screens tell of a shot; what the file doesn't say is empty or 0.
struct ExifSummary {
    std::string make;
    std::string model;
    std::string lens;
    std::string dateTaken; ///< as EXIF writes it: "2025:03:02 09:05:03"
    int32_t iso = 0;
    std::string fNumber;      ///< such as "f/2.8"
    std::string exposureTime; ///< such as "1/250" or "1.5s"
    int32_t focalLength = 0;  ///< in mm
};

/// Never throws; what was read before a fault stays.
ExifSummary readExifSummary(const std::string& path);

/// Width and height without decoding the picture, as stored: not turned by its orientation. Never throws.
std::optional<std::pair<int32_t, int32_t>> readImageDimensions(const std::string& path);
