/*
 * Takes whole files of many kinds, damages a copy of each in every round and gives it to the
 * preview, the full loader with its colour conversion, and the readers of the Exif summary and the
 * metadata. Only exceptions and crashes count as failures; what the readers make of a damaged file
 * is not checked. The damage depends on the seed alone, so a run with a fixed number of rounds can
 * be repeated.
 */
#include "app/Paths.h"
#include "imageio/ExifSummary.h"
#include "imageio/IccProfiles.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageMetadata.h"
#include "imageio/PreviewImage.h"
#include "imageio/UniLoader.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <QtGlobal>
#include <array>
#include <chrono>
#include <gtest/gtest.h>
#include <map>
#include <random>

// Files are damaged at random and read by everything that reads files. Nothing may crash, throw or take all
// memory. ORVITONE_FUZZ_SECONDS makes the search last longer, ORVITONE_FUZZ_SEED takes it elsewhere; run it
// with the address sanitizer. What a crash leaves in the temporary folder is the file that caused it.

namespace {
/// Whole files of each kind by the end of their name, with metadata and colours of all sorts.
std::map<std::string, std::string> wholeFiles() {
    // Text, numbers, fractions and a maker note give the damage different kinds of entries to hit.
    ImageMetadata metadata;
    metadata.exif["Exif.Image.Make"] = "Maker";
    metadata.exif["Exif.Image.Orientation"] = uint16_t{6};
    metadata.exif["Exif.Photo.ExposureTime"] = "1/250";
    metadata.exif["Exif.Photo.MakerNote"] = "1 2 3 4 5 6 7 8";
    metadata.exif["Exif.GPSInfo.GPSLatitude"] = "48/1 51/1 0/1";
    metadata.iptc["Iptc.Application2.City"] = "Paris";
    metadata.xmp["Xmp.dc.creator"] = "Jo";

    std::map<std::string, std::string> files = {{".dng", dngFile({96, 64})}};
    for (const auto& [extension, type] :
         {std::pair(".jpg", CV_8UC3), std::pair(".png", CV_8UC3), std::pair(".tif", CV_16UC3)}) {
        const std::string path = writePicture(std::string("whole") + extension, gradient({64, 48}, type));
        EXPECT_TRUE(putMetadata(path, metadata));
        // Only the 8-bit files get a profile, so files with and without one are both tried.
        if (type == CV_8UC3)
            embedProfile(path, QByteArray::fromStdString(readFile(iccResourcePath("AdobeRGB1998.icc"))));
        files[extension] = readFile(path);
    }
    // The key is later appended to "damaged", so the dash gives names such as "damaged-ink.jpg"
    // and the real extension stays at the end.
    for (const std::string name : {"ink.jpg", "ink8.tif", "lab16.tif", "grey-dot-gain.png",
                                   "adobe-rgb-big.tif", "reduced-page-around.tif", "tiles.dng"})
        files["-" + name] = readFile(testFile("imageio/colors/" + name));
    return files;
}

class Damager {
public:
    explicit Damager(int seed)
        : m_random(static_cast<unsigned>(seed)) {}

    // Returns 0 to end - 1. The end must not be 0, because end - 1 would wrap to the largest size.
    size_t below(size_t end) { return std::uniform_int_distribution<size_t>(0, end - 1)(m_random); }

    std::string damage(std::string bytes) {
        // One to six damages pile up, each applied to what the one before left.
        for (size_t count = 1 + below(6); count > 0; --count)
            damageOnce(bytes);
        return bytes;
    }

private:
    void damageOnce(std::string& bytes) {
        // Headers are where damage matters most.
        const size_t at = below(below(2) ? bytes.size() : std::min<size_t>(bytes.size(), 1024));
        // One, two or four bytes, but no more than are left behind the position.
        const size_t size = std::min(bytes.size() - at, size_t{1} << below(3));
        constexpr std::array extremes = {'\0', '\x01', '\x7F', '\x80', '\xFF'};
        // Of eight equal chances one cuts the file off, one removes bytes, one repeats up to 63
        // bytes from elsewhere in the file, two fill with an extreme value, and the other three
        // change a single byte.
        switch (below(8)) {
        case 0:
            bytes.resize(at + 1);
            break;
        case 1:
            bytes.erase(at, size);
            break;
        case 2:
            bytes.insert(at, bytes.substr(below(bytes.size()), below(64)));
            break;
        case 3:
        case 4:
            std::fill_n(bytes.begin() + static_cast<ptrdiff_t>(at), size, extremes[below(extremes.size())]);
            break;
        default:
            bytes[at] = static_cast<char>(below(256));
        }
        // Removing bytes can empty a tiny file, and the next damage would then ask for a position
        // below 0. One byte keeps that from happening.
        if (bytes.empty())
            bytes = "x";
    }

    std::mt19937 m_random;
};
} // namespace

TEST(DamagedFiles, HarmNobody) {
    const auto files = wholeFiles();
    // Unset variables read as 0. The end is then already reached, and the 25 rounds below are all
    // that run, with seed 0.
    const auto end = std::chrono::steady_clock::now() +
                     std::chrono::seconds(qEnvironmentVariableIntValue("ORVITONE_FUZZ_SECONDS"));
    Damager damager(qEnvironmentVariableIntValue("ORVITONE_FUZZ_SEED"));
    for (int round = 0; round < 25 || std::chrono::steady_clock::now() < end; ++round)
        for (const auto& [extension, whole] : files) {
            const std::string path = testDataDir() / ("damaged" + extension);
            writeFile(path, damager.damage(whole));
            EXPECT_NO_THROW(loadPreviewImage(path, 40, 40, damager.below(2), nullptr));
            // The steps have to keep this order: the image and the source profile are only asked
            // for after the loader has run.
            EXPECT_NO_THROW({
                EditSettings settings;
                const auto loader = makeUniLoader(path, &settings, false, true, 1);
                loader->load();
                loader->process();
                auto& profiles = IccProfileManager::instance();
                cv::Mat converted;
                iccTransformParallel(loader->image(), profiles.findProfile(settings.source.icc_profile),
                                     converted, profiles.defaultProfile());
            });
            EXPECT_NO_THROW(readExifSummary(path));
            ImageMetadata metadata;
            EXPECT_NO_THROW(readImageMetadata(path, metadata));
        }
}
