#pragma once

#include "film/ProfileStorage.h"

#include <string>
#include <vector>

namespace orvitone {

/// The 32 bytes with which the look-up tables of profile files are enciphered; empty when the program's
/// resources lack them. They keep no secret: their use is that a damaged or foreign file is refused.
const std::string& profilePayloadKey();

/// A profile file: an XMP document with the descriptor and up to four tables, each an encoded image.
std::string encodeProfileFile(const platform::ProfileDescriptor& descriptor,
                              const std::vector<std::string>& tables, const std::string& key);

/// The tables of a profile file; none when any part of it is missing, damaged or enciphered with another key.
/// What the document holds is kept in the cache folder if that lies among the profiles.
std::vector<std::string> readProfileTables(const std::string& path, const std::string& cacheFolder,
                                           const std::string& key);

} // namespace orvitone
