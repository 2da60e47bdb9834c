#include "imageio/ImageMetadata.h"

#include "app/Log.h"
#include "imageio/ExivImage.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {
using namespace std::string_view_literals;

constexpr std::array placeIptcKeys = {
    "Iptc.Application2.LocationName"sv,  "Iptc.Application2.LocationCode"sv,
    "Iptc.Application2.City"sv,          "Iptc.Application2.SubLocation"sv,
    "Iptc.Application2.ProvinceState"sv, "Iptc.Application2.CountryName"sv,
    "Iptc.Application2.CountryCode"sv,
};
constexpr std::array placeXmpPrefixes = {
    "Xmp.exif.GPS"sv,
    "Xmp.iptcExt.LocationCreated"sv,
    "Xmp.iptcExt.LocationShown"sv,
};
constexpr std::array placeXmpKeys = {
    "Xmp.photoshop.City"sv, "Xmp.photoshop.State"sv,  "Xmp.photoshop.Country"sv,
    "Xmp.iptc.Location"sv,  "Xmp.iptc.CountryCode"sv,
};

/// Readers know the program's XMP properties by this URI: it must never change.
constexpr char xmpNamespace[] = "http://ns.orvitone.example/xmp/1.0/";

template <class Data, class Matches>
void eraseIf(Data& data, Matches matches) {
    for (auto datum = data.begin(); datum != data.end();)
        datum = matches(*datum) ? data.erase(datum) : std::next(datum);
}

bool isPlaceXmpKey(const std::string& key) {
    return std::ranges::any_of(placeXmpPrefixes, [&](auto prefix) { return key.starts_with(prefix); }) ||
           std::ranges::count(placeXmpKeys, key) > 0;
}

/// Whether the tag tells of the old file's pixels, such as their number or a RAW file's sensor data, which
/// readers would look for in the new file, or of its thumbnail, which shows the picture before crop and film.
bool belongsToOldFile(const Exiv2::Exifdatum& datum) {
    constexpr std::array groups = {"Image2"sv, "Image3"sv, "Thumbnail"sv};
    constexpr std::array keys = {"Exif.Image.DNGVersion"sv, "Exif.Image.DNGBackwardVersion"sv,
                                 "Exif.Photo.PixelXDimension"sv, "Exif.Photo.PixelYDimension"sv};
    const std::string group = datum.groupName();
    return group.starts_with("SubImage") || std::ranges::count(groups, group) > 0 ||
           std::ranges::count(keys, datum.key()) > 0;
}

/// Runs the step; false, with a log line, when Exiv2 gives up. Damaged files make it throw standard
/// exceptions too.
template <class Step>
bool logErrors(const std::string& path, Step step) {
    try {
        return step();
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, LogCategory::Meta, "Exiv2 Exception:", error.what(), path);
        return false;
    }
}

ExivImagePtr openLogged(const std::string& path, const char* message) {
    ExivImagePtr image = openExivImage(path);
    if (!image)
        Logger::log(LogLevel::Error, LogCategory::Meta, message, path);
    return image;
}
} // namespace

bool readImageMetadata(const std::string& path, ImageMetadata& metadata) {
    return logErrors(path, [&] {
        const ExivImagePtr image = openLogged(path, "Exiv2 could not open image:");
        if (!image)
            return false;
        readExivMetadata(*image);
        metadata = {image->exifData(), image->iptcData(), image->xmpData()};
        Logger::log(LogLevel::Debug, LogCategory::Meta, "Metadata read successfully for:", path);
        return true;
    });
}

bool writeImageMetadata(const std::string& path, const ImageMetadata& metadata) {
    return logErrors(path, [&] {
        const ExivImagePtr image = openLogged(path, "Exiv2 could not open image for writing metadata:");
        if (!image)
            return false;
        Exiv2::ExifData exif = metadata.exif;
        eraseIf(exif, belongsToOldFile);
        image->setExifData(exif);
        image->setIptcData(metadata.iptc);
        image->setXmpData(metadata.xmp);
        const bool written = writeExivImageBack(*image, path);
        if (written)
            Logger::log(LogLevel::Debug, LogCategory::Meta, "Metadata saved successfully for:", path);
        else
            Logger::log(LogLevel::Error, LogCategory::Meta, "Failed to write metadata back to file:", path);
        return written;
    });
}

void resetOrientation(ImageMetadata& metadata) {
    metadata.exif["Exif.Image.Orientation"] = uint16_t{1};
    eraseIf(metadata.exif, [](const Exiv2::Exifdatum& datum) {
        return datum.key() == "Exif.Photo.Orientation" || datum.key() == "Exif.Thumbnail.Orientation";
    });
    eraseIf(metadata.xmp, [](const Exiv2::Xmpdatum& datum) { return datum.key() == "Xmp.tiff.Orientation"; });
}

void stripLocation(ImageMetadata& metadata) {
    eraseIf(metadata.exif, [](const Exiv2::Exifdatum& datum) { return datum.groupName() == "GPSInfo"; });
    eraseIf(metadata.iptc,
            [](const Exiv2::Iptcdatum& datum) { return std::ranges::count(placeIptcKeys, datum.key()) > 0; });
    eraseIf(metadata.xmp, [](const Exiv2::Xmpdatum& datum) { return isPlaceXmpKey(datum.key()); });
}

void addAppInfo(ImageMetadata& metadata, const std::string& filmProfile, const std::string& printProfile,
                const std::string& version) {
    try {
        const auto lock = lockMetadataLibrary();
        Exiv2::XmpProperties::registerNs(xmpNamespace, "orvitone");
    } catch (const Exiv2::AnyError& error) {
        Logger::log(LogLevel::Error, LogCategory::Meta,
                    "Orvitone XMP namespace registration failed:", error.what());
    }
    try {
        if (!filmProfile.empty())
            metadata.xmp["Xmp.orvitone.FilmProfile"] = filmProfile;
        if (!printProfile.empty())
            metadata.xmp["Xmp.orvitone.PrintProfile"] = printProfile;
        if (!version.empty()) {
            metadata.xmp["Xmp.orvitone.Version"] = version;
            metadata.exif["Exif.Image.Software"] = version;
        }
    } catch (const Exiv2::AnyError& error) {
        Logger::log(LogLevel::Error, LogCategory::Meta, "Writing Orvitone info failed:", error.what());
    }
}

bool readIccProfileBytes(const std::string& path, std::vector<unsigned char>& bytes) {
    return logErrors(path, [&] {
        const ExivImagePtr image = openLogged(path, "Exiv2 could not open image:");
        if (!image)
            return false;
        readExivMetadata(*image);
        if (!image->iccProfileDefined())
            return false;
        const Exiv2::DataBuf& profile = *image->iccProfile();
        bytes.assign(profile.pData_, profile.pData_ + profile.size_);
        return true;
    });
}
