/*
 * Carries Exif, IPTC and XMP from a source picture to a saved one with Exiv2, and reads colour
 * profiles. readImageMetadata fills an ImageMetadata, which callers may then change with
 * resetOrientation, stripLocation and addAppInfo. writeImageMetadata works on a copy of it: it
 * drops what describes the old pixels, shrinks Exif and XMP to what a JPEG block holds and puts
 * the result into the encoded file in memory. Exceptions on these two ways end in logErrors, which
 * makes them a log line and false.
 */
#include "imageio/ImageMetadata.h"

#include "app/Log.h"
#include "imageio/ExivImage.h"
#include "imageio/HeaderCheck.h"
#include "imageio/TiffFile.h"

#include <QRegularExpression>
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <string_view>

namespace {
using namespace std::string_view_literals;

constexpr std::array placeIptcKeys = {
    "Iptc.Application2.LocationName"sv,  "Iptc.Application2.LocationCode"sv,
    "Iptc.Application2.City"sv,          "Iptc.Application2.SubLocation"sv,
    "Iptc.Application2.ProvinceState"sv, "Iptc.Application2.CountryName"sv,
    "Iptc.Application2.CountryCode"sv,
};
// Compared as prefixes, because a place is a structure whose parts each have a longer key.
constexpr std::array placeXmpPrefixes = {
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
    // Only from the end: Exiv2 copies all that follows an erased value.
    const auto erased = std::remove_if(data.begin(), data.end(), matches);
    // remove_if has moved what stays to the front in its old order, so with 3 matches among 10 the
    // last 3 are dropped. The end is asked for anew each time because erasing invalidates
    // iterators.
    for (auto count = std::distance(erased, data.end()); count > 0; --count)
        data.erase(std::prev(data.end()));
}

bool isPlaceXmpKey(const std::string& key) {
    // Drones and others tell it in schemas of their own, some with a slip of the pen.
    static const QRegularExpression coordinate(
        QStringLiteral("(?i:latitude|longt?itude)|GPS|Gps|(Lat|Lon)$"));
    return std::ranges::any_of(placeXmpPrefixes, [&](auto prefix) { return key.starts_with(prefix); }) ||
           std::ranges::count(placeXmpKeys, key) > 0 || QString::fromStdString(key).contains(coordinate);
}

// What follows tells of the old file's pixels, such as their number, their colour profile or a RAW file's
// sensor data, which readers would look for in the new file, or shows them as they were before crop and film.

bool belongsToOldFile(const Exiv2::Exifdatum& datum) {
    constexpr std::array groups = {"Image2"sv, "Image3"sv, "Thumbnail"sv, "Iop"sv};
    // TIFF's own tags tell how the pixels are stored, but for these.
    constexpr uint16_t endOfTiffTags = 0x300;
    constexpr std::array pictureTags = {
        "DocumentName"sv, "ImageDescription"sv, "Make"sv,     "Model"sv,  "Orientation"sv,  "XResolution"sv,
        "YResolution"sv,  "ResolutionUnit"sv,   "Software"sv, "Artist"sv, "HostComputer"sv, "DateTime"sv,
    };
    constexpr std::array imageTags = {
        "InterColorProfile"sv,    "ImageResources"sv,
        "CFARepeatPatternDim"sv,  "CFAPattern"sv,
        "TIFFEPStandardID"sv,     "VignettingCorrParams"sv,
        "DistortionCorrParams"sv, "ChromaticAberrationCorrParams"sv,
    };
    constexpr std::array photoTags = {
        "PixelXDimension"sv, "PixelYDimension"sv, "InteroperabilityTag"sv,
        "CFAPattern"sv,      "Gamma"sv,           "CompressedBitsPerPixel"sv,
    };
    // DNG's own tags begin with its version. Two of them tell of the camera.
    constexpr uint16_t firstDngTag = 0xC612, serialNumber = 0xC62F, lensInfo = 0xC630;

    const std::string group = datum.groupName(), tag = datum.tagName();
    if (group == "Image" && datum.tag() < endOfTiffTags)
        return std::ranges::count(pictureTags, tag) == 0;
    // From 0xC612 on all tags go but the two exceptions, even those that no list here knows.
    if (group == "Image")
        return std::ranges::count(imageTags, tag) > 0 ||
               (datum.tag() >= firstDngTag && datum.tag() != serialNumber && datum.tag() != lensInfo);
    return group.starts_with("SubImage") || std::ranges::count(groups, group) > 0 ||
           (group == "Photo" && std::ranges::count(photoTags, tag) > 0);
}

bool belongsToOldPixels(const Exiv2::Xmpdatum& datum) {
    constexpr std::array keys = {
        "Xmp.tiff.ImageWidth"sv,
        "Xmp.tiff.ImageLength"sv,
        "Xmp.tiff.PlanarConfiguration"sv,
        "Xmp.tiff.YCbCrSubSampling"sv,
        "Xmp.tiff.YCbCrPositioning"sv,
        "Xmp.tiff.BitsPerSample"sv,
        "Xmp.tiff.Compression"sv,
        "Xmp.tiff.SamplesPerPixel"sv,
        "Xmp.tiff.PhotometricInterpretation"sv,
        "Xmp.tiff.WhitePoint"sv,
        "Xmp.tiff.PrimaryChromaticities"sv,
        "Xmp.tiff.TransferFunction"sv,
        "Xmp.tiff.ReferenceBlackWhite"sv,
        "Xmp.exif.PixelXDimension"sv,
        "Xmp.exif.PixelYDimension"sv,
        "Xmp.exif.ColorSpace"sv,
        "Xmp.exif.Gamma"sv,
        "Xmp.photoshop.ICCProfile"sv,
        "Xmp.photoshop.ColorMode"sv,
    };
    const std::string key = datum.key();
    return key.starts_with("Xmp.xmp.Thumbnails") || std::ranges::count(keys, key) > 0;
}

void describeNewPixels(ImageMetadata& metadata) {
    eraseIf(metadata.exif, belongsToOldFile);
    eraseIf(metadata.xmp, belongsToOldPixels);
    const auto isOfPhoto = [](const Exiv2::Exifdatum& datum) { return datum.groupName() == "Photo"; };
    // Checked after the erasing: a picture left without Photo tags doesn't get the group just for
    // this one.
    if (std::ranges::any_of(metadata.exif, isOfPhoto))
        metadata.exif["Exif.Photo.ColorSpace"] = uint16_t{1}; // sRGB
}

/// What only those programs read that have written it, and what may be longer than all else.
bool isWorkingRecord(const Exiv2::Xmpdatum& datum) {
    constexpr std::array prefixes = {
        "Xmp.xmpMM.History"sv, "Xmp.xmpMM.Ingredients"sv,           "Xmp.xmpMM.Pantry"sv,
        "Xmp.crs."sv,          "Xmp.photoshop.DocumentAncestors"sv,
    };
    const std::string key = datum.key();
    return std::ranges::any_of(prefixes, [&](auto prefix) { return key.starts_with(prefix); });
}

/// Lists and structures are made of many values, whose keys begin with the one of the whole.
template <class Datum>
std::string wholeOf(const Datum& datum) {
    // Xmp.xmpMM.History[1]/stEvt:action gives Xmp.xmpMM.History. A key without these characters is
    // returned entire, since find_first_of then gives npos.
    const std::string key = datum.key();
    return key.substr(0, key.find_first_of("[/"));
}

/// Takes out what is largest, each as a whole, until about so many bytes are gone.
template <class Data>
void eraseLargest(Data& data, size_t bytes) {
    std::map<std::string, size_t> sizes;
    // Key and value lengths only estimate the encoded size, so the caller measures again.
    for (const auto& datum : data)
        sizes[wholeOf(datum)] += datum.key().size() + static_cast<size_t>(datum.size());
    std::vector<std::pair<size_t, std::string>> largestFirst;
    for (const auto& [whole, size] : sizes)
        largestFirst.emplace_back(size, whole);
    std::ranges::sort(largestFirst, std::greater());
    std::set<std::string> erased;
    // With sizes 50, 30 and 10 and 60 bytes to lose, 50 and 30 go and 10 stays. Unless `bytes` is
    // 0, at least one entry goes from data that isn't empty.
    for (size_t gone = 0; const auto& [size, whole] : largestFirst) {
        if (gone >= bytes)
            break;
        gone += size;
        erased.insert(whole);
    }
    eraseIf(data, [&](const auto& datum) { return erased.contains(wholeOf(datum)); });
}

// A JPEG segment states its length in 16 bits; 65495 bytes are left here.
constexpr size_t largestJpegBlock = 65535 - 40; // without the names that begin each block

size_t encodedSize(const Exiv2::ExifData& exif) {
    Exiv2::Blob bytes;
    Exiv2::ExifParser::encode(bytes, Exiv2::littleEndian, exif);
    return bytes.size();
}

// Called under the library's lock, which fitIntoJpeg takes for the XMP part.
size_t encodedSize(const Exiv2::XmpData& xmp) {
    std::string packet;
    Exiv2::XmpParser::encode(packet, xmp,
                             Exiv2::XmpParser::useCompactFormat | Exiv2::XmpParser::omitAllFormatting);
    return packet.size();
}

template <class Data>
void fitIntoJpeg(Data& data) {
    // 70000 bytes ask for 4505 to go. Each round takes out at least one entry, so the loop ends,
    // at the latest with empty data.
    for (size_t size = encodedSize(data); size > largestJpegBlock && !data.empty(); size = encodedSize(data))
        eraseLargest(data, size - largestJpegBlock);
}

void fitIntoJpeg(ImageMetadata& metadata) {
    // Exif and XMP go into blocks of their own, so each may fill the limit.
    fitIntoJpeg(metadata.exif);
    const auto lock = lockMetadataLibrary();
    // The working records go first and all together, before anything that other readers may want
    // is given up.
    if (encodedSize(metadata.xmp) > largestJpegBlock)
        eraseIf(metadata.xmp, isWorkingRecord);
    fitIntoJpeg(metadata.xmp);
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

/// Scans often tell their resolution in the first bytes of a JPEG file alone.
void addJfifResolution(Exiv2::Image& image, Exiv2::ExifData& exif) {
    constexpr std::array keys = {"Exif.Image.XResolution", "Exif.Image.YResolution"};
    constexpr size_t headerSize = 18, unitAt = 13, firstAt = 14;
    Exiv2::BasicIo& io = image.io();
    // A resolution in Exif wins over that of the JFIF header. The size is checked before the bytes
    // are read.
    if (image.imageType() != Exiv2::ImageType::jpeg || io.size() < headerSize ||
        exif.findKey(Exiv2::ExifKey(keys[0])) != exif.end())
        return;
    const Exiv2::byte* const header = io.mmap();
    const int unit = header[unitAt];
    // Unit 0 gives only the shape of a pixel, no resolution, so it is passed over.
    if (std::string_view(reinterpret_cast<const char*>(header) + 6, 5) != "JFIF\0"sv || unit < 1 || unit > 2)
        return;
    // Two bytes each, the high one first: 1 and 44 make 1 * 256 + 44 = 300. Bytes 14 and 15 are
    // across, 16 and 17 down.
    for (size_t i = 0; i < keys.size(); ++i)
        exif[keys[i]] = Exiv2::Rational(header[firstAt + 2 * i] * 256 + header[firstAt + 2 * i + 1], 1);
    // JFIF counts inch as 1 and centimetre as 2, Exif as 2 and 3.
    exif["Exif.Image.ResolutionUnit"] = static_cast<uint16_t>(unit + 1);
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
        // Assigned only after the reading, so a file that can't be opened or read leaves the
        // caller's metadata as it was.
        metadata = {image->exifData(), image->iptcData(), image->xmpData()};
        addJfifResolution(*image, metadata.exif);
        Logger::log(LogLevel::Debug, LogCategory::Meta, "Metadata read successfully for:", path);
        return true;
    });
}

bool writeImageMetadata(std::vector<unsigned char>& file, const ImageMetadata& metadata) {
    return logErrors("", [&] {
        const ExivImagePtr image = openExivImage(std::span<const unsigned char>(file));
        if (!image)
            return false;
        ImageMetadata fitting = metadata;
        // Comes before the fitting, so that nothing worth keeping makes way for tags that go
        // anyway.
        describeNewPixels(fitting);
        if (image->imageType() == Exiv2::ImageType::jpeg)
            fitIntoJpeg(fitting);
        image->setExifData(fitting.exif);
        image->setIptcData(fitting.iptc);
        image->setXmpData(fitting.xmp);
        return writeExivImageBack(*image, file);
    });
}

Resolution resolutionOf(const ImageMetadata& metadata) {
    // Absent or empty values give 0; others are held between 0 and 65535 and rounded, so 299.7
    // becomes 300.
    const auto number = [&](const char* key) {
        const auto datum = metadata.exif.findKey(Exiv2::ExifKey(key));
        const bool known = datum != metadata.exif.end() && datum->count() > 0;
        return known ? static_cast<int>(std::lround(std::clamp(datum->toFloat(), 0.0F, 65535.0F))) : 0;
    };
    const Resolution resolution{number("Exif.Image.XResolution"), number("Exif.Image.YResolution"),
                                number("Exif.Image.ResolutionUnit")};
    const bool complete = resolution.x > 0 && resolution.y > 0;
    return complete && (resolution.unit == 2 || resolution.unit == 3) ? resolution : Resolution();
}

// Right only for pixels that already stand upright: 1 tells readers not to turn them. The copies
// elsewhere are erased so that none contradicts it.
void resetOrientation(ImageMetadata& metadata) {
    metadata.exif["Exif.Image.Orientation"] = uint16_t{1};
    eraseIf(metadata.exif, [](const Exiv2::Exifdatum& datum) {
        return datum.key() == "Exif.Photo.Orientation" || datum.key() == "Exif.Thumbnail.Orientation";
    });
    eraseIf(metadata.xmp, [](const Exiv2::Xmpdatum& datum) { return datum.key() == "Xmp.tiff.Orientation"; });
}

// The same place may be told in all three standards, so each is searched. GPSInfo goes as a group,
// with its times and heights.
void stripLocation(ImageMetadata& metadata) {
    eraseIf(metadata.exif, [](const Exiv2::Exifdatum& datum) { return datum.groupName() == "GPSInfo"; });
    eraseIf(metadata.iptc,
            [](const Exiv2::Iptcdatum& datum) { return std::ranges::count(placeIptcKeys, datum.key()) > 0; });
    eraseIf(metadata.xmp, [](const Exiv2::Xmpdatum& datum) { return isPlaceXmpKey(datum.key()); });
}

void addAppInfo(ImageMetadata& metadata, const std::string& filmProfile, const std::string& printProfile,
                const std::string& version) {
    try {
        // The prefix must be registered before the keys below are made, since Exiv2 throws for an
        // unknown one.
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
            // Replaces the name of the software that wrote the source; describeNewPixels lets this
            // tag through.
            metadata.exif["Exif.Image.Software"] = version;
        }
    } catch (const Exiv2::AnyError& error) {
        Logger::log(LogLevel::Error, LogCategory::Meta, "Writing Orvitone info failed:", error.what());
    }
}

std::string readIccProfile(const QByteArray& file) {
    std::string profile;
    if (isTiff(file))
        profile = readTiffHeader(file).profile;
    else
        logErrors("", [&] {
            const ExivImagePtr image = openExivImage(
                {reinterpret_cast<const Exiv2::byte*>(file.data()), static_cast<size_t>(file.size())});
            if (!image)
                return false;
            readExivMetadata(*image);
            if (const Exiv2::DataBuf* const bytes =
                    image->iccProfileDefined() ? image->iccProfile() : nullptr)
                profile.assign(bytes->pData_, bytes->pData_ + bytes->size_);
            return true;
        });
    constexpr size_t colorsAt = 16;
    // An ICC header names its colour space in the four bytes from 16 on; a string too short for
    // them can't compare equal.
    const bool isGrey = profile.size() > colorsAt && profile.compare(colorsAt, 4, "GRAY") == 0;
    // A grey profile doesn't fit a picture in colour, so there it counts as none; with a grey
    // picture it is returned like others.
    return isGrey && !isGreyPicture(file) ? std::string() : profile;
}
