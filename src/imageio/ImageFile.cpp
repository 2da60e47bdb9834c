#include "imageio/ImageFile.h"

#include "app/Files.h"
#include "app/Log.h"
#include "imageio/HeaderCheck.h"
#include "imageio/ImageKinds.h"
#include "imageio/TiffFile.h"

#include <filesystem>
#include <limits>
#include <opencv2/imgcodecs.hpp>
#include <opencv2/imgproc.hpp>

namespace fs = std::filesystem;

namespace {
template <class... Values>
void logError(const char* message, const Values&... values) {
    Logger::log(LogLevel::Error, LogCategory::ImageProc, message, values...);
}

/// What the file will hold: BGR of the depth that the format can take.
cv::Mat toFilePixels(const cv::Mat& image, bool sixteenBit) {
    cv::Mat pixels;
    cv::cvtColor(image, pixels, cv::COLOR_RGBA2BGR);
    pixels.convertTo(pixels, sixteenBit ? CV_16U : CV_8U, sixteenBit ? 65535 : 255);
    return pixels;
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

cv::Mat imreadRgbaFloat(const std::string& path) {
    cv::Mat image = imreadBgr8(path);
    if (image.empty())
        return image;
    cv::cvtColor(image, image, cv::COLOR_BGR2RGBA);
    image.convertTo(image, CV_32F, 1 / 255.0);
    return image;
}

bool save_image(const cv::Mat& image, const std::string& path, int quality, int bitDepth) {
    if (image.type() != CV_32FC4)
        logError("save_image: Input image is not CV_32FC4");
    if (image.type() != CV_32FC4 || image.empty()) {
        logError("save_image: Cannot save an empty image:", path);
        return false;
    }
    try {
        fs::path target = path;
        if (isRawFile(path))
            target.replace_extension(".jpg");
        if (target.has_parent_path())
            fs::create_directories(target.parent_path());

        const std::string extension = lowerExtensionOf(target.string());
        const bool tiff = extension == "tif" || extension == "tiff";
        std::vector<int> parameters;
        if (extension == "jpg" || extension == "jpeg")
            parameters = {cv::IMWRITE_JPEG_QUALITY, quality};

        const bool written =
            encodeAndWriteImage(target.string(), toFilePixels(image, tiff && bitDepth == 16), parameters);
        if (!written)
            logError("save_image: imwrite failed for:", path);
        return written;
    } catch (const cv::Exception& error) {
        logError("save_image: OpenCV exception:", path, error.what());
    } catch (const std::exception& error) {
        logError("save_image: Exception:", path, error.what());
    }
    return false;
}

bool encodeAndWriteImage(const std::string& path, const cv::Mat& image, const std::vector<int>& parameters) {
    const std::string suffix = fs::path(path).extension().string();
    std::vector<uchar> bytes;
    return !suffix.empty() && cv::imencode(suffix, image, bytes, parameters) &&
           replaceFile(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}
