/*
 * Picks the loader that suits a file's kind, and finds the upright size of a picture without
 * developing or decoding it. For the size, RAW files are asked first, then TIFF by its signature,
 * and the rest goes through Exiv2. An empty size means that none was found.
 */
#include "imageio/UniLoader.h"

#include "app/FilePeek.h"
#include "imageio/DecoderMemory.h"
#include "imageio/ExivImage.h"
#include "imageio/ImageKinds.h"
#include "imageio/PlatformLoader.h"
#include "imageio/RasterLoader.h"
#include "imageio/RawLoader.h"
#include "imageio/TiffFile.h"

namespace {
cv::Size transposed(cv::Size size) {
    return {size.height, size.width};
}

// Orientations 5 to 8 include a quarter turn, so 4000 by 3000 with 6 becomes 3000 by 4000. The
// others mirror or turn by half, which keeps the size.
cv::Size upright(cv::Size size, long exifOrientation) {
    return exifOrientation >= 5 && exifOrientation <= 8 ? transposed(size) : size;
}

// Opening is enough for the size, so nothing is unpacked and one thread will do.
cv::Size rawSize(const std::string& path) {
    orvitone::RawProcessor decoder(1);
    if (decoder.open(path) != 0)
        return {};
    const orvitone::SensorFrame sensor = decoder.getSensorFrame();
    const cv::Size size(sensor.width, sensor.height);
    return sensor.isTransposed() ? transposed(size) : size;
}

// The bytes may be just the beginning of a file. Exiv2 may throw on what is cut off, and the empty
// size then makes readPictureSize try again with everything.
cv::Size rasterSize(const std::string& file) {
    try {
        const ExivImagePtr image =
            openExivImage({reinterpret_cast<const unsigned char*>(file.data()), file.size()});
        if (!image)
            return {};
        readExivMetadata(*image);
        const cv::Size size(image->pixelWidth(), image->pixelHeight());
        const auto orientation = image->exifData().findKey(Exiv2::ExifKey("Exif.Image.Orientation"));
        const bool isTold = orientation != image->exifData().end() && orientation->count() > 0;
        return isTold ? upright(size, orientation->toLong()) : size;
    } catch (const std::exception&) {
        return {};
    }
}
} // namespace

// Null for unsupported files, so callers must check. The settings are read at once and can't be
// null.
std::shared_ptr<UniLoader> makeUniLoader(const std::string& path, EditSettings* settings, bool halfSize,
                                         bool sixteenBit, int decoderThreads) {
    switch (classifyImageFile(path, settings->raw_mode)) {
    case ImageFileKind::Raster:
        return std::make_shared<UniLoader_Raster>(path, settings, sixteenBit);
    case ImageFileKind::Raw:
        return std::make_shared<UniLoader_LibRaw>(path, settings, halfSize, sixteenBit, decoderThreads);
    case ImageFileKind::PlatformApi:
        return std::make_shared<UniLoader_MacosApi>(path, settings);
    case ImageFileKind::Unsupported:
        break;
    }
    return {};
}

cv::Size readPictureSize(const std::string& path) {
    // Must come before the TIFF test, as many RAW formats carry a TIFF signature.
    if (isRawFile(path))
        return rawSize(path);
    constexpr std::size_t signature = 4;
    if (isTiff(QByteArray::fromStdString(readFileHead(path, signature)))) {
        const TiffHeader header = readTiffHeaderAt(path);
        return upright(header.size, header.orientation);
    }
    // Mostly the answer stands before the picture.
    constexpr std::size_t head = 1 << 20;
    const cv::Size size = rasterSize(readFileHead(path, head));
    return size.empty() ? rasterSize(readImageBytes(path)) : size;
}
