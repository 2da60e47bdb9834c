#pragma once

#include <cstdint>
#include <opencv2/core.hpp>
#include <optional>
#include <string>

/// Keeps edit documents and previews as files named by the SHA-256 of their content, so that equal content
/// is stored once. A file is never changed or deleted, and comes into being complete. Any thread may use it.
class BlobStore {
public:
    explicit BlobStore(std::string root)
        : m_root(std::move(root)) {}

    // Storing returns the id of the blob, an empty one when it failed.
    std::string putJson(const std::string& text) const;
    std::string putWebp(const cv::Mat& image, int quality) const;

    std::optional<std::string> getJson(const std::string& id) const;
    std::optional<cv::Mat> getWebp(const std::string& id) const;

    /// Bytes of all files. Throws std::filesystem::filesystem_error.
    std::uint64_t totalSize() const;

private:
    std::string put(std::string_view bytes, const char* extension) const;
    std::string pathOf(const std::string& id, const char* extension) const;

    const std::string m_root;
};
