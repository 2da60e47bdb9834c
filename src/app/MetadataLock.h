#pragma once

#include <mutex>

/// To be held while Exiv2 parses, writes or registers XMP: its list of namespaces is open to all threads at
/// once.
[[nodiscard]] std::unique_lock<std::mutex> lockMetadataLibrary();
