/*
 * Reads pictures from files into matrices and saves matrices as new files. The readers share
 * readImage, which loads the whole file, turns refusals and decoder exceptions into an empty
 * matrix, and leaves the decoding to the function it is given. save_image goes the other way: it
 * brings the pixels to the depth of the file, encodes them with the metadata in memory, and only
 * then creates the file, so that a failed encoding leaves nothing on the disk. Unlike the readers
 * it reports failure by exceptions.
 */
#include "imageio/ImageFile.h"

#include "app/Files.h"
#include "app/Log.h"
#include "imageio/DecoderMemory.h"
#include "imageio/HeaderCheck.h"
#include "imageio/ImageKinds.h"
#include "imageio/ImageMetadata.h"
#include "imageio/JpegFile.h"
#include "imageio/PixelConversions.h"
#include "imageio/TiffFile.h"

#include <filesystem>
#include <limits>
#include <opencv2/imgcodecs.hpp>

namespace fs = std::filesystem;

namespace {
/// What the file will hold: BGR of the depth that the format can take. Empty for pixels that nobody makes.
cv::Mat toFilePixels(const cv::Mat& image, bool sixteenBit) {
    // Full range maps to full range: 255 * 257 = 65535, and 25700 / 257 = 100. A picture that
    // already fits is returned without a copy, sharing its pixels; other types leave the result
    // empty, which save_image refuses.
    cv::Mat pixels;
    if (image.type() == CV_32FC4)
        sixteenBit ? rgba_float_to_bgr16(pixels, image) : rgba_float_to_bgr8(pixels, image);
    else if (image.type() == (sixteenBit ? CV_16UC3 : CV_8UC3))
        return image;
    else if (image.type() == CV_8UC3)
        image.convertTo(pixels, CV_16U, 257);
    else if (image.type() == CV_16UC3)
        image.convertTo(pixels, CV_8U, 1 / 257.0);
    return pixels;
}

std::vector<uchar> encode(const cv::Mat& pixels, const std::string& extension, int quality,
                          const ImageMetadata* metadata) {
    // encodeJpeg takes the metadata along; for the other formats it is added to the encoded bytes
    // below.
    if (extension == "jpg" || extension == "jpeg")
        return encodeJpeg(pixels, quality, metadata);
    const Resolution resolution = metadata ? resolutionOf(*metadata) : Resolution();
    std::vector<int> parameters;
    // Sixteen bits of a photograph only grow when they are compressed.
    constexpr int uncompressed = 1;
    if (pixels.depth() == CV_16U)
        parameters = {cv::IMWRITE_TIFF_COMPRESSION, uncompressed};
    // resolutionOf gives either a complete resolution or the default one, so testing x is enough.
    if (resolution.x > 0)
        parameters.insert(parameters.end(), {cv::IMWRITE_TIFF_RESUNIT, resolution.unit, cv::IMWRITE_TIFF_XDPI,
                                             resolution.x, cv::IMWRITE_TIFF_YDPI, resolution.y});
    std::vector<uchar> file;
    if (!cv::imencode("." + extension, pixels, file, parameters))
        throw std::runtime_error("the picture can't be encoded");
    // A picture without its metadata is better than none.
    if (metadata && !writeImageMetadata(file, *metadata))
        Logger::log(LogLevel::Error, LogCategory::ImageProc, "The metadata can't be written");
    return file;
}

void removeLastCharacter(std::string& text) {
    const auto continues = [](char byte) { return (byte & 0xC0) == 0x80; }; // in UTF-8
    // An é is the bytes C3 A9: the loop takes A9, the line after it C3. The text must not be
    // empty.
    while (text.size() > 1 && continues(text.back()))
        text.pop_back();
    text.pop_back();
}

/// The name may be longer than its source's, and than the file system takes: then its stem is cut.
fs::path fittingPath(const fs::path& folder, std::string stem, const std::string& end) {
    for (;; removeLastCharacter(stem)) {
        fs::path path = folder / (stem + end);
        std::error_code error;
        // Any other error, or a stem of one byte, also ends the search; creating the file is left
        // to show what is wrong.
        if (fs::exists(path, error) || error != std::errc::filename_too_long || stem.size() < 2)
            return path;
    }
}

/// The path itself, or the next one with a number that is free.
std::string createNumberedFile(const fs::path& path, std::string_view bytes) {
    for (int number = 0;; ++number) {
        const std::string mark = number > 0 ? "_" + std::to_string(number) : "";
        // The number belongs to the end, which is never cut, so each round tries another name:
        // a.jpg, a_1.jpg, a_2.jpg.
        const fs::path free = fittingPath(path.parent_path(), path.stem(), mark + path.extension().string());
        if (fileExists(free))
            continue;
        // Another program may take the name meanwhile.
        const std::error_code error = createFile(free, bytes);
        if (!error)
            return free;
        // Only a name taken in the meantime is worth another number; a full disk would fail with
        // each.
        if (error != std::errc::file_exists)
            throw std::system_error(error, free);
    }
}

template <class Decode>
cv::Mat readImage(const std::string& path, std::string* reason, Decode decode) {
    const std::string file = readImageBytes(path);
    // Refers to the bytes of `file` without copying them, so `file` must outlive it, and the
    // matrix that `decode` returns must own its pixels.
    const QByteArray bytes = QByteArray::fromRawData(file.data(), static_cast<qsizetype>(file.size()));
    if (bytes.isEmpty() || claimsTooMuch(bytes))
        return {};
    try {
        return decode(bytes);
    } catch (const TooLittleMemory& error) {
        if (reason)
            *reason = error.what();
        return {};
    } catch (const std::exception&) {
        // Thrown for headers that claim an impossible size.
        return {};
    }
}

cv::Mat decodeByFlags(const QByteArray& bytes, int flags) {
    // A matrix counts its columns in int.
    if (bytes.size() > std::numeric_limits<int>::max())
        return {};
    const DecoderMemory memory(pngSize(bytes), flags & cv::IMREAD_ANYDEPTH ? CV_16UC3 : CV_8UC3);
    const cv::Mat view(1, static_cast<int>(bytes.size()), CV_8U, const_cast<char*>(bytes.data()));
    return cv::imdecode(view, flags);
}
} // namespace

cv::Mat imreadUnicode(const std::string& path, int flags) {
    return readImage(path, nullptr, [&](const QByteArray& bytes) { return decodeByFlags(bytes, flags); });
}

cv::Mat imreadBgr8(const std::string& path, int reduction, bool* isDamaged, std::string* reason) {
    // The flags make the decoder deliver three channels of 8 bits whatever the file holds.
    return readImage(path, reason, [&](const QByteArray& bytes) {
        return isJpeg(bytes)   ? decodeJpeg(bytes, reduction, isDamaged)
               : isTiff(bytes) ? decodeTiff(bytes, false)
                               : decodeByFlags(bytes, cv::IMREAD_COLOR);
    });
}

cv::Mat imreadBgr8or16(const std::string& path, bool* isDamaged, std::string* reason) {
    return readImage(path, reason, [&](const QByteArray& bytes) {
        if (isJpeg(bytes))
            return decodeJpeg(bytes, 1, isDamaged);
        if (isTiff(bytes))
            return decodeTiff(bytes, true);
        const cv::Mat image = decodeByFlags(bytes, cv::IMREAD_COLOR | cv::IMREAD_ANYDEPTH);
        // Pixels in floating point are decoded once more to 8 bits, since callers are promised 8
        // or 16.
        return image.type() == CV_32FC3 ? decodeByFlags(bytes, cv::IMREAD_COLOR) : image;
    });
}

std::string save_image(const cv::Mat& image, const std::string& path, int quality, int bitDepth,
                       const ImageMetadata* metadata) {
    fs::path target = path;
    if (isRawFile(path))
        target.replace_extension(".jpg");
    const std::string extension = lowerExtensionOf(target);
    const bool sixteenBit = bitDepth == 16 && (extension == "tif" || extension == "tiff");
    std::vector<uchar> file;
    {
        // Lives in a block of its own so that converted pixels are freed before the file is
        // written.
        const cv::Mat pixels = toFilePixels(image, sixteenBit);
        if (pixels.empty())
            throw std::invalid_argument("there is no picture to save");
        file = encode(pixels, extension, quality, metadata);
    }
    return createNumberedFile(target, {reinterpret_cast<const char*>(file.data()), file.size()});
}
