#pragma once

#include <string>
#include <string_view>

/// Whether it is a TIFF file in the form for more than 4 GB, which Exiv2 doesn't know.
bool isBigTiff(std::string_view file);

/// A plain TIFF file with all that the big one's first page tells, but without its pixels. Throws
/// std::out_of_range for a damaged file.
std::string toPlainTiff(std::string_view bigTiff);
