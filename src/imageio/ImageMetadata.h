#pragma once

#include <QByteArray>
#include <exiv2/exiv2.hpp>
#include <string>
#include <vector>

/// All that a file says about its picture. Paths are UTF-8; failures are logged and told by false.
struct ImageMetadata {
    Exiv2::ExifData exif;
    Exiv2::IptcData iptc;
    Exiv2::XmpData xmp;
};

/// Pixels in a unit of length, as it is meant to be printed; 0 when that isn't known.
struct Resolution {
    int x = 0, y = 0;
    int unit = 2; ///< as EXIF and TIFF count it: 2 is an inch, 3 a centimetre
};

bool readImageMetadata(const std::string& path, ImageMetadata& metadata);

/// Puts the metadata in place of an encoded image's own, but for what describes other pixels than these,
/// which are sRGB, and for what a JPEG file can't hold. False leaves the file as it was.
bool writeImageMetadata(std::vector<unsigned char>& file, const ImageMetadata& metadata);

Resolution resolutionOf(const ImageMetadata& metadata);

/// For pixels that are upright already.
void resetOrientation(ImageMetadata& metadata);

/// Removes GPS data and all names of places.
void stripLocation(ImageMetadata& metadata);

/// Names the profiles and the program that made the picture; empty texts are left out.
void addAppInfo(ImageMetadata& metadata, const std::string& filmProfile, const std::string& printProfile,
                const std::string& version);

/// The file's colour profile; empty when it has none, or a grey one for a picture in colours.
std::string readIccProfile(const QByteArray& file);
