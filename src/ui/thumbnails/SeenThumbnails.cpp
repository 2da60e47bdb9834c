/*
 * Keeps recent thumbnails in memory, up to a limit in bytes. A list holds the entries by last use
 * and a map finds them by key; find moves an entry to the front, and makeRoom drops from the back.
 * m_bytes must change with every entry and film look, or the limit no longer holds.
 */
#include "ui/thumbnails/SeenThumbnails.h"

#include "app/FilePeek.h"
#include "engine/EditManager.h"

namespace {
constexpr char separator = '\0'; // stands in no path

std::size_t bytesOf(const cv::Mat& image) {
    return image.total() * image.elemSize();
}

std::size_t bytesOf(const SeenThumbnails::Seen& seen) {
    constexpr std::size_t settings = 4096;
    return bytesOf(seen.image) + bytesOf(seen.filmLook) + (seen.edits ? settings : 0);
}
} // namespace

SeenThumbnails& SeenThumbnails::instance() {
    static SeenThumbnails seen(128 << 20);
    // Made after `seen`, so it is destroyed before it and can't call into a dead cache.
    static const Subscription newDevelopments =
        EditManager::instance().rawPreviewStored.subscribe([](const auto& path) { seen.forgetFile(path); });
    return seen;
}

std::string SeenThumbnails::keyOf(const ThumbnailRequest& request) {
    // The path comes first and ends with the separator, on which forgetFile relies: "a.jpg"
    // doesn't match "a.jpg2". A changed file stamp gives a new key, so the old entry is no longer
    // found.
    std::string key = request.path;
    for (const std::string& part :
         {request.slotId, std::to_string(request.size.width), std::to_string(request.size.height),
          std::to_string(request.cover), std::to_string(fileState(request.path).stamp)})
        key += separator + part;
    return key;
}

const SeenThumbnails::Seen* SeenThumbnails::find(const std::string& key) {
    const auto found = m_byKey.find(key);
    if (found == m_byKey.end())
        return nullptr;
    // Splicing moves the list node itself, so the iterators in m_byKey stay valid.
    m_entries.splice(m_entries.begin(), m_entries, found->second);
    return &found->second->second;
}

void SeenThumbnails::keep(const std::string& key, const Thumbnail& thumbnail) {
    if (const auto found = m_byKey.find(key); found != m_byKey.end())
        erase(found->second);
    m_entries.emplace_front(key, Seen{thumbnail, {}});
    m_byKey.emplace(key, m_entries.begin());
    m_bytes += bytesOf(m_entries.front().second);
    makeRoom();
}

void SeenThumbnails::keepFilmLook(const std::string& key, const cv::Mat& filmLook) {
    if (!find(key))
        return;
    // The call to find has just moved the entry to the front.
    Seen& seen = m_entries.front().second;
    // The unsigned difference may wrap, but the sum comes out right: going from 300 bytes to 100
    // lowers m_bytes by 200.
    m_bytes += bytesOf(filmLook) - bytesOf(seen.filmLook);
    seen.filmLook = filmLook;
    makeRoom();
}

void SeenThumbnails::forgetFile(const std::string& path) {
    for (auto entry = m_entries.begin(); entry != m_entries.end();)
        if (const auto present = entry++; present->first.starts_with(path + separator))
            erase(present);
}

void SeenThumbnails::forgetFilmLooks() {
    for (auto& [key, seen] : m_entries) {
        m_bytes -= bytesOf(seen.filmLook);
        seen.filmLook.release();
    }
}

void SeenThumbnails::makeRoom() {
    // An entry larger than the whole limit is dropped too, even if just added, so references to
    // entries may be dead after this.
    while (m_bytes > m_maxBytes)
        erase(std::prev(m_entries.end()));
}

void SeenThumbnails::erase(Entries::iterator entry) {
    m_bytes -= bytesOf(entry->second);
    // The key lives in the list entry, so the map has to go first.
    m_byKey.erase(entry->first);
    m_entries.erase(entry);
}
