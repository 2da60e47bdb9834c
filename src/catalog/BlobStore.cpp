#include "catalog/BlobStore.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "imageio/ImageFile.h"

#include <QFile>
#include <array>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <opencv2/imgcodecs.hpp>
#include <sstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
constexpr char json[] = ".json";
constexpr char webp[] = ".webp";

/// True when the bytes have reached the disk, as far as the file system can tell.
bool writeFile(const std::string& path, std::string_view bytes) {
    QFile file(QString::fromStdString(path));
    const auto size = static_cast<qint64>(bytes.size());
    return file.open(QIODevice::WriteOnly) && file.write(bytes.data(), size) == size && file.flush() &&
           (fsync(file.handle()) == 0 || errno == EINVAL);
}

/// Held by the one thread that writes the blob; a few blobs share a lock.
std::mutex& writeLock(const std::string& id) {
    static std::array<std::mutex, 16> locks;
    return locks[std::hash<std::string>()(id) % locks.size()];
}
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
    return {};
}

std::optional<std::string> BlobStore::getJson(const std::string& id) const {
    std::ifstream file(pathOf(id, json), std::ios::binary);
    std::ostringstream text;
    // An empty blob fails to be read, but is no bad one.
    if (!file || (text << file.rdbuf()).bad())
        return {};
    return std::move(text).str();
}

std::optional<cv::Mat> BlobStore::getWebp(const std::string& id) const {
    cv::Mat image = imreadUnicode(pathOf(id, webp), cv::IMREAD_UNCHANGED);
    return image.empty() ? std::nullopt : std::optional(std::move(image));
}

std::uint64_t BlobStore::totalSize() const {
    std::uint64_t size = 0;
    if (fs::exists(m_root))
        for (const auto& entry : fs::recursive_directory_iterator(m_root))
            if (entry.is_regular_file())
                size += entry.file_size();
    return size;
}

std::string BlobStore::put(std::string_view bytes, const char* extension) const {
    const std::string id = sha256Hex(bytes);
    const std::string path = pathOf(id, extension);
    const std::lock_guard guard(writeLock(id));
    if (fileExists(path))
        return id;
    ensureDirectory(parentDirOf(path));
    // Always the same name, so that what a crash leaves is overwritten instead of piling up.
    const std::string temporary = path + ".tmp";
    std::error_code error;
    if (writeFile(temporary, bytes)) {
        fs::rename(temporary, path, error);
        if (!error)
            return id;
    }
    fs::remove(temporary, error);
    return {};
}

std::string BlobStore::pathOf(const std::string& id, const char* extension) const {
    // Spread over many folders, since large ones are slow.
    return m_root + "/" + id.substr(0, 2) + "/" + id + extension;
}
