/*
 * Reads a shot's EXIF data and picture size, mostly through Exiv2, so that a damaged file doesn't
 * stop the caller. Both entry points do their work in a callback run by logFaults, which turns
 * exceptions into debug log lines. Results live outside of the callback, so what was stored before
 * a fault is still returned. Values that are missing, empty or have a denominator of 0 are held
 * back by find and findRational, which leaves the summary's defaults in place.
 */
#include "imageio/ExifSummary.h"

#include "app/Files.h"
#include "app/Log.h"
#include "imageio/ExivImage.h"
#include "imageio/TiffFile.h"

#include <sstream>

namespace {
struct FaultMessages {
    const char* exiv2;
    const char* standard;
    const char* unknown;
};

// Exiv2's errors are also standard exceptions, so their handler must come first.
template <class Read>
void logFaults(const FaultMessages& messages, const std::string& path, Read read) {
    try {
        read();
    } catch (const Exiv2::AnyError& error) {
        Logger::log(LogLevel::Debug, LogCategory::Browser, messages.exiv2, path, error.what());
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Debug, LogCategory::Browser, messages.standard, path, error.what());
    } catch (...) {
        Logger::log(LogLevel::Debug, LogCategory::Browser, messages.unknown, path);
    }
}

// The pointer leads into the given data and holds only as long as that does. A field without
// values counts as missing.
const Exiv2::Exifdatum* find(const Exiv2::ExifData& exif, const char* key) {
    const auto datum = exif.findKey(Exiv2::ExifKey(key));
    return datum != exif.end() && datum->count() > 0 ? &*datum : nullptr;
}

/// Numerator and denominator, wide enough to divide any two of them; nothing for a denominator of 0.
std::optional<std::pair<int64_t, int64_t>> findRational(const Exiv2::ExifData& exif, const char* key) {
    const Exiv2::Exifdatum* datum = find(exif, key);
    if (!datum)
        return {};
    // In 32 bits, the lowest number divided by -1 would overflow.
    const Exiv2::Rational value = datum->toRational();
    if (value.second == 0)
        return {};
    return value;
}

// Six significant digits and no trailing zeros: 28/10 gives "2.8" and 4/1 gives "4".
std::string quotientText(const std::pair<int64_t, int64_t>& value) {
    std::ostringstream text;
    text << static_cast<double>(value.first) / static_cast<double>(value.second);
    return text.str();
}

// 10/2500 is less than a second and gives "1/250"; 3/2 gives "1.5s". A time of 0 gives no text,
// which also keeps it from being a divisor.
std::string exposureText(const std::pair<int64_t, int64_t>& seconds) {
    const auto [numerator, denominator] = seconds;
    if (numerator == 0)
        return {};
    if (numerator < denominator)
        return "1/" + std::to_string(denominator / numerator);
    return quotientText(seconds) + "s";
}

/// Of the picture that is shown. Exiv2 knows the first page alone, which may hold a reduced copy.
cv::Size tiffSizeOf(const std::string& path) {
    // Other files give an empty size, which sends readImageDimensions on to Exiv2.
    const std::string extension = lowerExtensionOf(path);
    if (extension != "tif" && extension != "tiff")
        return {};
    return readTiffHeaderAt(path).size;
}

void fill(ExifSummary& summary, const Exiv2::ExifData& exif) {
    const std::pair<const char*, std::string ExifSummary::*> texts[] = {
        {"Exif.Image.Make", &ExifSummary::make},
        {"Exif.Image.Model", &ExifSummary::model},
        {"Exif.Photo.LensModel", &ExifSummary::lens},
        {"Exif.Photo.DateTimeOriginal", &ExifSummary::dateTaken},
    };
    for (const auto& [key, field] : texts)
        if (const auto* datum = find(exif, key))
            summary.*field = datum->toString();

    if (const auto* iso = find(exif, "Exif.Photo.ISOSpeedRatings"))
        summary.iso = static_cast<int32_t>(iso->toLong());
    if (const auto fNumber = findRational(exif, "Exif.Photo.FNumber"))
        summary.fNumber = "f/" + quotientText(*fNumber);
    if (const auto seconds = findRational(exif, "Exif.Photo.ExposureTime"))
        summary.exposureTime = exposureText(*seconds);
    // Whole millimetres only: 43/10 gives 4.
    if (const auto focalLength = findRational(exif, "Exif.Photo.FocalLength"))
        summary.focalLength = static_cast<int32_t>(focalLength->first / focalLength->second);
}
} // namespace

ExifSummary readExifSummary(const std::string& path) {
    constexpr FaultMessages messages = {"Exiv2 error reading metadata for", "error reading metadata for",
                                        "unknown error reading metadata for"};
    ExifSummary summary;
    logFaults(messages, path, [&] {
        if (const ExivImagePtr image = openExivImage(path)) {
            readExivMetadata(*image);
            fill(summary, image->exifData());
        }
    });
    return summary;
}

std::optional<std::pair<int32_t, int32_t>> readImageDimensions(const std::string& path) {
    constexpr FaultMessages messages = {"Exiv2 error reading image size for",
                                        "Exception reading image size:", "Unknown error reading image size:"};
    std::optional<std::pair<int32_t, int32_t>> dimensions;
    logFaults(messages, path, [&] {
        if (const cv::Size size = tiffSizeOf(path); !size.empty()) {
            dimensions = {size.width, size.height};
            // This leaves only the callback; the dimensions are returned after it.
            return;
        }
        const ExivImagePtr image = openExivImage(path);
        if (!image) {
            Logger::log(LogLevel::Debug, LogCategory::Browser, "Unable to open image file:", path);
            return;
        }
        readExivMetadata(*image);
        int32_t width = image->pixelWidth();
        int32_t height = image->pixelHeight();
        // Where Exiv2 finds no size in the picture itself, the EXIF fields stand in, but only as a
        // pair, so that width and height have one source.
        if (width < 1 || height < 1) {
            const auto* exifWidth = find(image->exifData(), "Exif.Image.ImageWidth");
            const auto* exifHeight = find(image->exifData(), "Exif.Image.ImageLength");
            if (exifWidth && exifHeight) {
                width = static_cast<int32_t>(exifWidth->toLong());
                height = static_cast<int32_t>(exifHeight->toLong());
            }
        }
        if (width < 1 || height < 1)
            Logger::log(LogLevel::Debug, LogCategory::Browser,
                        "Could not determine image dimensions for:", path);
        else
            dimensions = {width, height};
    });
    return dimensions;
}
