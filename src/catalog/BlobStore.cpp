/*
 * Stores JSON texts and WebP images below a root folder, in files named by the hash of their
 * bytes. Both kinds are written through put, which leaves a file alone when it already holds the
 * same bytes; the getters find it again through pathOf. An id doesn't tell the kind, so it must be
 * read with the getter that matches.
 */
#include "catalog/BlobStore.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "imageio/ImageFile.h"

#include <filesystem>
#include <opencv2/imgcodecs.hpp>

namespace fs = std::filesystem;

namespace {
constexpr char json[] = ".json";
constexpr char webp[] = ".webp";
} // namespace

std::string BlobStore::putJson(const std::string& text) const {
    return put(text, json);
}

std::string BlobStore::putWebp(const cv::Mat& image, int quality) const {
    try {
        std::vector<uchar> bytes;
        if (!image.empty() && cv::imencode(webp, image, bytes, {cv::IMWRITE_WEBP_QUALITY, quality}))
            return put({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, webp);
    } catch (const cv::Exception&) {
        // Thrown for sizes and channels that the format doesn't know.
    }
    // An empty image, a failed encoding and an exception all end here, with an empty id.
    return {};
}

std::optional<std::string> BlobStore::getJson(const std::string& id) const {
    const std::string path = pathOf(id, json);
    return fileExists(path) ? std::optional(readDocument(path)) : std::nullopt;
}

std::optional<cv::Mat> BlobStore::getWebp(const std::string& id) const {
    cv::Mat image = imreadUnicode(pathOf(id, webp), cv::IMREAD_UNCHANGED);
    return image.empty() ? std::nullopt : std::optional(std::move(image));
}

std::uint64_t BlobStore::totalSize() const {
    std::uint64_t size = 0;
    // Before anything was stored the root may not exist; the size is then 0.
    if (fs::exists(m_root))
        for (const auto& entry : fs::recursive_directory_iterator(m_root))
            if (entry.is_regular_file())
                size += entry.file_size();
    return size;
}

std::string BlobStore::put(std::string_view bytes, const char* extension) const {
    const std::string id = sha256Hex(bytes);
    const std::string path = pathOf(id, extension);
    // What a crash of the system has damaged is written anew.
    if (fileExists(path) && readFile(path) == bytes)
        return id;
    ensureDirectory(parentDirOf(path));
    return replaceFile(path, bytes) ? id : std::string();
}

// The id ab12 with .json, shortened here, would lie in ab/ab12.json below the root.
std::string BlobStore::pathOf(const std::string& id, const char* extension) const {
    // Spread over many folders, since large ones are slow.
    return m_root + "/" + id.substr(0, 2) + "/" + id + extension;
}
