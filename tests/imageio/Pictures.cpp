/*
 * Makes the pictures and files that the image tests work with, and measures how far two pictures
 * differ. gradient gives predictable content at any depth, and writePicture stores a picture in
 * the test folder in the format its suffix names. The two functions for false claims encode a real
 * 8 x 8 picture and then overwrite the size in its header.
 */
#include "imageio/Pictures.h"

#include "support/TestData.h"

#include <array>
#include <limits>
#include <opencv2/imgcodecs.hpp>

namespace {
std::string encode(const char* suffix, const cv::Mat& picture) {
    std::vector<uchar> bytes;
    cv::imencode(suffix, picture, bytes);
    return {bytes.begin(), bytes.end()};
}

// Overwrites bytes in place, highest first, and drops what doesn't fit: 300 in two bytes becomes 1
// and 44.
void putBigEndian(std::string& bytes, size_t at, uint32_t value, int size) {
    for (int i = 0; i < size; ++i)
        bytes[at + static_cast<size_t>(i)] = static_cast<char>(value >> (8 * (size - 1 - i)));
}

uint32_t crc32(const std::string& bytes, size_t from, size_t size) {
    // The checksum as PNG defines it, one bit at a time: it starts with all bits set and is
    // inverted at the end.
    uint32_t crc = ~0U;
    for (size_t i = from; i < from + size; ++i) {
        crc ^= static_cast<uchar>(bytes[i]);
        for (int bit = 0; bit < 8; ++bit)
            crc = (crc >> 1) ^ (crc & 1 ? 0xEDB88320U : 0);
    }
    return ~crc;
}
} // namespace

cv::Mat gradient(cv::Size size, int type) {
    // Computed as floats first and scaled last, so each depth shows the same gradient.
    cv::Mat picture(size, CV_32FC(CV_MAT_CN(type)));
    const int channels = picture.channels();
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
            // Divides by the full width, so the last of 40 columns has 39/40 and 1 isn't reached.
            const float across = static_cast<float>(x) / static_cast<float>(size.width);
            const float down = static_cast<float>(y) / static_cast<float>(size.height);
            const std::array<float, 4> values = {across, down, (1 - across) * (1 - down), 1};
            for (int c = 0; c < channels; ++c)
                picture.ptr<float>(y, x)[c] = values[static_cast<size_t>(c)];
        }
    const int depth = CV_MAT_DEPTH(type);
    picture.convertTo(picture, depth, depth == CV_8U ? 255 : depth == CV_16U ? 65535 : 1);
    return picture;
}

// The largest deviation of any single channel, so one wrong pixel is enough to fail. Pictures of
// different size or type get the largest double, which exceeds every tolerance.
double difference(const cv::Mat& a, const cv::Mat& b) {
    if (a.size() != b.size() || a.type() != b.type())
        return std::numeric_limits<double>::max();
    return a.empty() ? 0 : cv::norm(a, b, cv::NORM_INF);
}

std::string writePicture(const std::string& name, const cv::Mat& picture) {
    const std::filesystem::path path = testDataDir() / name;
    writeFile(path, encode(path.extension().c_str(), picture));
    return path;
}

std::string pngThatClaims(int width, int height) {
    std::string bytes = encode(".png", gradient({8, 8}, CV_8UC3));
    // Signature and chunk length, then "IHDR", its 13 bytes and their checksum.
    constexpr size_t chunk = 12;
    putBigEndian(bytes, chunk + 4, static_cast<uint32_t>(width), 4);
    putBigEndian(bytes, chunk + 8, static_cast<uint32_t>(height), 4);
    // Has to come after both sizes are written. With a stale checksum a reader could reject the
    // file for that, and the claimed size would go untested.
    putBigEndian(bytes, chunk + 17, crc32(bytes, chunk, 17), 4);
    return bytes;
}

std::string jpegThatClaims(int width, int height) {
    std::string bytes = encode(".jpg", gradient({8, 8}, CV_8UC3));
    // The frame header holds the height before the width, in two bytes each, so claims end at
    // 65535.
    const size_t frame = bytes.find("\xFF\xC0");
    putBigEndian(bytes, frame + 5, static_cast<uint32_t>(height), 2);
    putBigEndian(bytes, frame + 7, static_cast<uint32_t>(width), 2);
    return bytes;
}
