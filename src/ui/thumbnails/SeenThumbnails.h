#pragma once

#include "engine/Thumbnail.h"

#include <list>
#include <unordered_map>

/// Thumbnails that were shown lately, with the film look that their edits give them, so that they show again
/// at once. For the GUI thread.
class SeenThumbnails {
public:
    struct Seen : Thumbnail {
        cv::Mat filmLook;
    };

    static SeenThumbnails& instance();

    explicit SeenThumbnails(std::size_t maxBytes)
        : m_maxBytes(maxBytes) {}

    /// The file as it is now, at the size that the request asks for.
    static std::string keyOf(const ThumbnailRequest& request);

    /// Null when it isn't there.
    const Seen* find(const std::string& key);
    void keep(const std::string& key, const Thumbnail& thumbnail);
    /// Of the thumbnail as it is kept now.
    void keepFilmLook(const std::string& key, const cv::Mat& filmLook);
    /// Whatever it looked like.
    void forgetFile(const std::string& path);
    /// The thumbnails themselves stay.
    void forgetFilmLooks();

private:
    using Entries = std::list<std::pair<std::string, Seen>>;

    void makeRoom();
    void erase(Entries::iterator entry);

    const std::size_t m_maxBytes;
    std::size_t m_bytes = 0;
    Entries m_entries; ///< most recently used first
    std::unordered_map<std::string, Entries::iterator> m_byKey;
};
