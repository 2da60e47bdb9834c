#pragma once

#include "imageio/ExifSummary.h"

#include <list>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>

/// What is slow to find out about an image file.
struct ImageInfo {
    std::pair<int32_t, int32_t> dimensions; ///< width and height; 0, 0 when not known
    ExifSummary exif;
    std::uint64_t fileStamp = 0; ///< of the file when it was read
};

/// Remembers the images used last, by their exact path. Any thread may use it.
class ImageInfoCache {
public:
    explicit ImageInfoCache(size_t capacity);

    std::optional<ImageInfo> get(const std::string& path);
    std::optional<ExifSummary> getExif(const std::string& path);
    void put(const std::string& path, ImageInfo info);
    void erase(const std::string& path);

private:
    using Entries = std::list<std::pair<std::string, ImageInfo>>;

    /// The entry, now the most recent one; null when there is none. The caller holds the lock.
    const ImageInfo* touch(const std::string& path);

    const size_t m_capacity;
    std::mutex m_lock;
    Entries m_entries; ///< most recently used first
    std::unordered_map<std::string, Entries::iterator> m_byPath;
};

ImageInfoCache& thumbnailCache();
