#include "imageio/ImageFile.h"

#include "app/Files.h"
#include "app/Log.h"
#include "imageio/HeaderCheck.h"
#include "imageio/ImageKinds.h"
#include "imageio/ImageMetadata.h"
#include "imageio/PixelConversions.h"
#include "imageio/TiffFile.h"

#include <filesystem>
#include <limits>
#include <opencv2/imgcodecs.hpp>

namespace fs = std::filesystem;

namespace {
template <class... Values>
void logError(const char* message, const Values&... values) {
    Logger::log(LogLevel::Error, LogCategory::ImageProc, message, values...);
}

/// What the file will hold: BGR of the depth that the format can take. Empty for pixels that nobody makes.
cv::Mat toFilePixels(const cv::Mat& image, bool sixteenBit) {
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

std::vector<int> encoderParameters(const std::string& extension, int quality, bool sixteenBit) {
    if (extension == "jpg" || extension == "jpeg")
        return {cv::IMWRITE_JPEG_QUALITY, quality};
    // Sixteen bits of a photograph only grow when they are compressed.
    constexpr int uncompressed = 1;
    return sixteenBit ? std::vector<int>{cv::IMWRITE_TIFF_COMPRESSION, uncompressed} : std::vector<int>();
}

template <class Decode>
cv::Mat readImage(const std::string& path, Decode decode) {
    const std::string file = readFile(path);
    const QByteArray bytes = QByteArray::fromRawData(file.data(), static_cast<qsizetype>(file.size()));
    if (bytes.isEmpty() || claimsTooMuch(bytes))
        return {};
    try {
        return decode(bytes);
    } catch (const std::exception&) {
        // Thrown for headers that claim an impossible size.
        return {};
    }
}

cv::Mat decodeByFlags(const QByteArray& bytes, int flags) {
    if (bytes.size() > std::numeric_limits<int>::max())
        return {};
    const cv::Mat view(1, static_cast<int>(bytes.size()), CV_8U, const_cast<char*>(bytes.data()));
    return cv::imdecode(view, flags);
}
} // namespace

cv::Mat imreadUnicode(const std::string& path, int flags) {
    return readImage(path, [&](const QByteArray& bytes) { return decodeByFlags(bytes, flags); });
}

cv::Mat imreadBgr8(const std::string& path, int reduction) {
    // The flags make the decoder deliver three channels of 8 bits whatever the file holds.
    const int flags = reduction == 8   ? cv::IMREAD_REDUCED_COLOR_8
                      : reduction == 4 ? cv::IMREAD_REDUCED_COLOR_4
                      : reduction == 2 ? cv::IMREAD_REDUCED_COLOR_2
                                       : cv::IMREAD_COLOR;
    return readImage(path, [flags](const QByteArray& bytes) {
        return isTiff(bytes) ? decodeTiff(bytes, false) : decodeByFlags(bytes, flags);
    });
}

cv::Mat imreadBgr8or16(const std::string& path) {
    return readImage(path, [](const QByteArray& bytes) {
        if (isTiff(bytes))
            return decodeTiff(bytes, true);
        const cv::Mat image = decodeByFlags(bytes, cv::IMREAD_COLOR | cv::IMREAD_ANYDEPTH);
        return image.type() == CV_32FC3 ? decodeByFlags(bytes, cv::IMREAD_COLOR) : image;
    });
}

bool save_image(const cv::Mat& image, const std::string& path, int quality, int bitDepth,
                const ImageMetadata* metadata) {
    const auto fail = [&](const char* message, const char* detail = "") {
        logError(message, path, detail);
        return false;
    };
    try {
        fs::path target = path;
        if (isRawFile(path))
            target.replace_extension(".jpg");
        const std::string extension = lowerExtensionOf(target.string());
        const bool sixteenBit = bitDepth == 16 && (extension == "tif" || extension == "tiff");
        std::vector<uchar> file;
        {
            const cv::Mat pixels = toFilePixels(image, sixteenBit);
            if (pixels.empty())
                return fail("save_image: Cannot save an empty image:");
            if (!cv::imencode("." + extension, pixels, file,
                              encoderParameters(extension, quality, sixteenBit)))
                return fail("save_image: imwrite failed for:");
        }
        // A picture without its metadata is better than none.
        if (metadata && !writeImageMetadata(file, *metadata))
            logError("Failed to write metadata back to file:", path);
        const std::string_view bytes(reinterpret_cast<const char*>(file.data()), file.size());
        return createFile(target.string(), bytes) || fail("save_image: imwrite failed for:");
    } catch (const cv::Exception& error) {
        return fail("save_image: OpenCV exception:", error.what());
    } catch (const std::exception& error) {
        return fail("save_image: Exception:", error.what());
    }
}
