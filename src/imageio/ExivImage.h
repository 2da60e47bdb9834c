#pragma once

#include "app/MetadataLock.h"

#include <exiv2/exiv2.hpp>
#include <memory>
#include <string>

// Exiv2 works on a copy of the whole file in memory. Paths are UTF-8.

using ExivImagePtr = std::unique_ptr<Exiv2::Image>;

/// Null when the file can't be read or is of no known kind; a damaged one may throw an `Exiv2::Error`.
ExivImagePtr openExivImage(const std::string& path);

void readExivMetadata(Exiv2::Image& image);

/// Writes the image with its changed metadata; false leaves the file as it was.
bool writeExivImageBack(Exiv2::Image& image, const std::string& path);
