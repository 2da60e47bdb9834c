/*
 * Keeps what was found out about images in a list ordered by last use, with a map from path to
 * list position. Reading and replacing an entry both pass through touch, which moves it to the
 * front, so put can drop the back when the cache is full. One mutex guards both containers.
 */
#include "imageio/ImageInfoCache.h"

#include <algorithm>

// At least one, because put would otherwise take the back of an empty list.
ImageInfoCache::ImageInfoCache(size_t capacity)
    : m_capacity(std::max<size_t>(capacity, 1)) {
    m_byPath.reserve(2 * m_capacity);
}

const ImageInfo* ImageInfoCache::touch(const std::string& path) {
    const auto found = m_byPath.find(path);
    if (found == m_byPath.end())
        return nullptr;
    // splice moves the node itself, so the iterators in the map stay valid.
    m_entries.splice(m_entries.begin(), m_entries, found->second);
    return &found->second->second;
}

std::optional<ImageInfo> ImageInfoCache::get(const std::string& path) {
    const std::lock_guard lock(m_lock);
    const ImageInfo* info = touch(path);
    return info ? std::optional(*info) : std::nullopt;
}

std::optional<ExifSummary> ImageInfoCache::getExif(const std::string& path) {
    const std::lock_guard lock(m_lock);
    const ImageInfo* info = touch(path);
    return info ? std::optional(info->exif) : std::nullopt;
}

void ImageInfoCache::put(const std::string& path, ImageInfo info) {
    const std::lock_guard lock(m_lock);
    if (touch(path)) {
        m_entries.front().second = std::move(info);
        return;
    }
    if (m_entries.size() == m_capacity) {
        // The map goes first: its key is read from the entry that is about to vanish.
        m_byPath.erase(m_entries.back().first);
        m_entries.pop_back();
    }
    m_entries.emplace_front(path, std::move(info));
    m_byPath.emplace(path, m_entries.begin());
}

void ImageInfoCache::erase(const std::string& path) {
    const std::lock_guard lock(m_lock);
    const auto found = m_byPath.find(path);
    if (found == m_byPath.end())
        return;
    m_entries.erase(found->second);
    m_byPath.erase(found);
}

ImageInfoCache& thumbnailCache() {
    static ImageInfoCache cache(1500);
    return cache;
}
