/*
 * Makes pictures and image files out of nothing but arithmetic, so that tests need no sample
 * files. A smooth float gradient is the source of them all: OpenCV encodes it as an ordinary
 * picture, two functions then overwrite the size in the encoded header, and the RAW file is put
 * together byte by byte as a TIFF. Metadata and profiles are added by reading a written file
 * whole, changing it in memory and writing it back.
 */
#include "support/Pictures.h"

#include "imageio/ExivImage.h"
#include "support/TestData.h"

#include <array>
#include <gtest/gtest.h>
#include <limits>
#include <opencv2/imgcodecs.hpp>

using namespace std::string_literals;

namespace {
std::string encode(const char* suffix, const cv::Mat& picture) {
    std::vector<uchar> bytes;
    cv::imencode(suffix, picture, bytes);
    return {bytes.begin(), bytes.end()};
}

std::vector<uchar> bytesOf(const std::string& path) {
    const std::string bytes = readFile(path);
    return {bytes.begin(), bytes.end()};
}

// The highest byte goes first: 0x0102 with size 2 is shifted by 8 and then by 0, which writes 1
// and 2. Bits above the given size are cut off, and the string must already reach to at + size.
void putBigEndian(std::string& bytes, size_t at, uint32_t value, int size) {
    for (int i = 0; i < size; ++i)
        bytes[at + static_cast<size_t>(i)] = static_cast<char>(value >> (8 * (size - 1 - i)));
}

/// The bytes of a TIFF field's values, little-endian.
template <class Value>
std::string valuesOf(std::initializer_list<Value> values) {
    return {reinterpret_cast<const char*>(values.begin()), values.size() * sizeof(Value)};
}

struct TiffField {
    uint16_t tag, type;
    uint32_t count;
    std::string values;
};

// Lays out the 8 bytes of the header, the directory, the values too long for it and then the
// pixels. Fields are written in the order given.
std::string tiffFile(std::vector<TiffField> fields, const std::string& pixels) {
    constexpr uint16_t stripOffsets = 273;
    // A count, 12 bytes for each field and the offset of a next directory, here 0 for none. With
    // 21 fields that is 2 + 252 + 4 = 258, so the longer values start at 266.
    const size_t directorySize = 2 + 12 * fields.size() + 4;
    const auto extraStart = static_cast<uint32_t>(8 + directorySize);
    uint32_t pixelStart = extraStart;
    // This sum must round as the loop below does, or the pixels' offset goes wrong: a value of 5
    // bytes takes 6, since offsets in a TIFF are even.
    for (const TiffField& field : fields)
        if (field.values.size() > 4)
            pixelStart += static_cast<uint32_t>(field.values.size() + 1) & ~1U;

    std::string directory = valuesOf<uint16_t>({static_cast<uint16_t>(fields.size())});
    std::string extra;
    for (TiffField& field : fields) {
        // Known only now that all lengths are. It takes 4 bytes and stays in the directory, so it
        // doesn't move the pixels itself.
        if (field.tag == stripOffsets)
            field.values = valuesOf<uint32_t>({pixelStart});
        std::string values = field.values;
        if (values.size() > 4) {
            values = valuesOf<uint32_t>({extraStart + static_cast<uint32_t>(extra.size())});
            extra += field.values;
            extra.resize((extra.size() + 1) & ~size_t{1});
        }
        // Short values stand at the left of their 4 bytes and are filled up with zeros: 16 as a
        // short becomes 16, 0, 0, 0.
        values.resize(4);
        directory += valuesOf<uint16_t>({field.tag, field.type}) + valuesOf<uint32_t>({field.count}) + values;
    }
    return "II*" + std::string(1, '\0') + valuesOf<uint32_t>({8}) + directory + std::string(4, '\0') + extra +
           pixels;
}

// The checksum of PNG chunks, taken bit by bit with the lowest bit first, and inverted at the
// start and the end.
uint32_t crc32(const std::string& bytes, size_t from, size_t size) {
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
    cv::Mat picture(size, CV_32FC(CV_MAT_CN(type)));
    const int channels = picture.channels();
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
            const float across = static_cast<float>(x) / static_cast<float>(size.width);
            const float down = static_cast<float>(y) / static_cast<float>(size.height);
            // Neither of the first two channels reaches 1, because x and y end one short of the
            // size. At x = 7 of 8 the first is 0.875, which becomes 223 in 8 bits.
            const std::array<float, 4> values = {across, down, (1 - across) * (1 - down), 1};
            for (int c = 0; c < channels; ++c)
                picture.ptr<float>(y, x)[c] = values[static_cast<size_t>(c)];
        }
    const int depth = CV_MAT_DEPTH(type);
    picture.convertTo(picture, depth, depth == CV_8U ? 255 : depth == CV_16U ? 65535 : 1);
    return picture;
}

double difference(const cv::Mat& a, const cv::Mat& b) {
    // Must come first, as cv::norm throws when the pictures don't match.
    if (a.size() != b.size() || a.type() != b.type())
        return std::numeric_limits<double>::max();
    return a.empty() ? 0 : cv::norm(a, b, cv::NORM_INF);
}

std::string writePicture(const std::string& name, const cv::Mat& picture) {
    const std::filesystem::path path = testDataDir() / name;
    writeFile(path, encode(path.extension().c_str(), picture));
    return path;
}

// The file is written back even when the metadata could not be put in, so only the result tells of
// a failure.
bool putMetadata(const std::string& path, const ImageMetadata& metadata) {
    std::vector<uchar> file = bytesOf(path);
    const bool written = writeImageMetadata(file, metadata);
    writeFile(path, {file.begin(), file.end()});
    return written;
}

void embedProfile(const std::string& path, const QByteArray& profile) {
    const ExivImagePtr image = openExivImage(path);
    Exiv2::DataBuf buffer(reinterpret_cast<const Exiv2::byte*>(profile.constData()), profile.size());
    // With false, Exiv2 doesn't check the profile, so that a malformed one can be embedded too.
    image->setIccProfile(buffer, false);
    std::vector<uchar> file;
    EXPECT_TRUE(writeExivImageBack(*image, file));
    writeFile(path, {file.begin(), file.end()});
}

std::string pngThatClaims(int width, int height) {
    std::string bytes = encode(".png", gradient({8, 8}, CV_8UC3));
    // Signature and chunk length, then "IHDR", its 13 bytes and their checksum.
    constexpr size_t chunk = 12;
    putBigEndian(bytes, chunk + 4, static_cast<uint32_t>(width), 4);
    putBigEndian(bytes, chunk + 8, static_cast<uint32_t>(height), 4);
    // The checksum covers the chunk's name and its 13 bytes but not its length. Without a new one,
    // a decoder could refuse the file for the checksum before it looks at the size.
    putBigEndian(bytes, chunk + 17, crc32(bytes, chunk, 17), 4);
    return bytes;
}

std::string jpegThatClaims(int width, int height) {
    std::string bytes = encode(".jpg", gradient({8, 8}, CV_8UC3));
    // After the marker come 2 bytes of length and 1 of precision, so the height lies at 5 and the
    // width, unlike in a PNG, behind it at 7.
    const size_t frame = bytes.find("\xFF\xC0");
    putBigEndian(bytes, frame + 5, static_cast<uint32_t>(height), 2);
    putBigEndian(bytes, frame + 7, static_cast<uint32_t>(width), 2);
    return bytes;
}

std::string dngFile(cv::Size size, int orientation) {
    constexpr uint16_t byteType = 1, textType = 2, shortType = 3, longType = 4, rationalType = 5,
                       signedRationalType = 10;
    const auto number = [](uint16_t tag, int value) {
        return TiffField{tag, longType, 1, valuesOf<uint32_t>({static_cast<uint32_t>(value)})};
    };
    const auto small = [](uint16_t tag, int value) {
        return TiffField{tag, shortType, 1, valuesOf<uint16_t>({static_cast<uint16_t>(value)})};
    };

    const cv::Mat scene = gradient(size, CV_32FC3);
    const std::array<float, 3> neutral = {0.5F, 1, 2 / 3.F};
    std::string mosaic;
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
            // Gives 0 1 in even rows and 1 2 in odd ones, for red, green and blue. Field 33422
            // declares the same pattern and must change along with it.
            const int color = y % 2 + x % 2;
            // Darkens each colour as the camera would under its light. Field 50728 states these
            // factors as the fractions 1/2, 1/1 and 2/3. A red of 0.5 is stored as 0.5 * 0.5 *
            // 60000 = 15000.
            const float value = scene.at<cv::Vec3f>(y, x)[color] * neutral[static_cast<size_t>(color)];
            mosaic += valuesOf<uint16_t>({static_cast<uint16_t>(value * 60000)});
        }

    // Sorted by tag, as a TIFF directory has to be. Field 273 is left empty for tiffFile to fill
    // in.
    return tiffFile({number(254, 0),
                     number(256, size.width),
                     number(257, size.height),
                     small(258, 16),
                     small(259, 1),
                     small(262, 32803),
                     {271, textType, 5, "Test\0"s},
                     {272, textType, 7, "Camera\0"s},
                     {273, longType, 1, {}},
                     small(274, orientation),
                     small(277, 1),
                     number(278, size.height),
                     number(279, static_cast<int>(mosaic.size())),
                     small(284, 1),
                     {33421, shortType, 2, valuesOf<uint16_t>({2, 2})},
                     {33422, byteType, 4, valuesOf<uchar>({0, 1, 1, 2})},
                     {50706, byteType, 4, valuesOf<uchar>({1, 4, 0, 0})},
                     {50708, textType, 12, "Test Camera\0"s},
                     // XYZ to linear sRGB.
                     {50721, signedRationalType, 9,
                      valuesOf<int32_t>({32406, 10000, -15372, 10000, -4986, 10000, -9689, 10000, 18758,
                                         10000, 415, 10000, 557, 10000, -2040, 10000, 10570, 10000})},
                     {50728, rationalType, 3, valuesOf<uint32_t>({1, 2, 1, 1, 2, 3})},
                     small(50778, 21)},
                    mosaic);
}
