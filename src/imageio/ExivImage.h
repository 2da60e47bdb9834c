#pragma once

#include "app/MetadataLock.h"

#include <exiv2/exiv2.hpp>
#include <memory>
#include <span>
#include <string>
#include <vector>

// Exiv2 works on a copy of the whole file in memory. Paths are UTF-8.

using ExivImagePtr = std::unique_ptr<Exiv2::Image>;

/// Null when the file can't be read or is of no known kind; a damaged one may throw an `Exiv2::Error`.
ExivImagePtr openExivImage(const std::string& path);
/// The file's bytes must outlive the image.
ExivImagePtr openExivImage(std::span<const unsigned char> file);

void readExivMetadata(Exiv2::Image& image);

/// Replaces the file's bytes by those with the image's changed metadata. False or an exception leaves them as
/// they were.
bool writeExivImageBack(Exiv2::Image& image, std::vector<unsigned char>& file);
