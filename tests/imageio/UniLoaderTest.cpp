/*
 * Loads raster and raw pictures through makeUniLoader and checks their depth, size, colours and
 * profile. A loader gets a pointer to the EditSettings: load may write the profile of the source
 * there, and process reads the raw settings from there. The usual order is load, process, image,
 * which the helper run performs. Raw files can come reduced first, and the reduced loader then
 * makes the one for full size.
 */
#include "imageio/UniLoader.h"

#include "app/Paths.h"
#include "imageio/PlatformLoader.h"
#include "imageio/RawLoader.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <gmock/gmock.h>
#include <opencv2/imgproc.hpp>

using testing::FloatEq;
using testing::Pointwise;

namespace {
const std::string sRgb = "sRGB IEC61966-2.1";

// Each call overwrites the same file, and its name also sends a path beyond ASCII through the
// loaders.
std::string writeDng(const std::string& bytes) {
    const std::filesystem::path path = testDataDir() / "снимок.dng";
    writeFile(path, bytes);
    return path;
}

// Calls process even if load has failed, so a failed loader has to bear that and keep an empty
// image.
cv::Mat run(UniLoader& loader) {
    loader.load();
    loader.process();
    return loader.image();
}
} // namespace

TEST(UniLoader, RasterFilesComeInTheDepthAskedFor) {
    const std::string path = writePicture("deep.tif", gradient({30, 20}, CV_16UC3));
    for (const bool sixteenBit : {true, false}) {
        EditSettings settings;
        const auto loader = makeUniLoader(path, &settings, true, sixteenBit, 0);
        EXPECT_TRUE(loader->image().empty());
        EXPECT_EQ(run(*loader).type(), sixteenBit ? CV_16UC3 : CV_8UC3);
        EXPECT_FALSE(loader->failed());
        EXPECT_FALSE(loader->isReduced());
        // A raster picture is not reduced, so there is no second loader to ask for.
        EXPECT_FALSE(loader->makeFullSizeLoader());
        EXPECT_EQ(settings.source.icc_profile, sRgb);
    }
}

TEST(UniLoader, AChosenProfileOutlivesALoad) {
    const std::string path = writePicture("plain.jpg", gradient({30, 20}, CV_8UC3));
    for (const char* const name : {"Display P3", "a profile that nobody knows"}) {
        EditSettings settings;
        settings.source.icc_profile = name;
        makeUniLoader(path, &settings, false, false, 0)->load();
        // Compares the whole record, so load must keep the chosen name, even an unknown one, and
        // leave the other members at their defaults.
        EXPECT_EQ(settings.source, SourceSettings{name});
    }
}

TEST(UniLoader, WhereNobodyChoseAProfileItFollowsTheFile) {
    // Shared by both rounds on purpose: the second starts with the Adobe RGB name that the first
    // load stored, and must replace it because it came from a file and not from a choice.
    EditSettings settings;
    for (const char* const name : {"Adobe RGB (1998)", "Display P3"}) {
        const std::string path = writePicture("changed.jpg", gradient({30, 20}, CV_8UC3));
        // The name is compared as a std::string, since comparing two char pointers would compare
        // addresses.
        embedProfile(path, QByteArray::fromStdString(readFile(iccResourcePath(
                               name == std::string("Display P3") ? "Display P3.icc" : "AdobeRGB1998.icc"))));
        makeUniLoader(path, &settings, false, false, 0)->load();
        EXPECT_EQ(settings.source.icc_profile, name);
    }
}

TEST(UniLoader, UnreadableFilesFail) {
    for (const std::string name : {"", "missing.jpg", "missing.dng", "no-picture.heic"}) {
        EditSettings settings;
        const auto loader = makeUniLoader(name, &settings, true, false, 0);
        EXPECT_TRUE(run(*loader).empty()) << name;
        EXPECT_TRUE(loader->failed()) << name;
    }
    const std::string whole = dngFile({96, 64});
    EditSettings settings;
    // The first 9000 bytes are not the whole picture, and a partly read one must not be handed
    // out.
    const auto loader = makeUniLoader(writeDng(whole.substr(0, 9000)), &settings, true, false, 0);
    EXPECT_TRUE(run(*loader).empty());
    EXPECT_TRUE(loader->failed());

    // Built directly, without the choice that makeUniLoader makes. It fails here, yet still offers
    // a loader for full size.
    UniLoader_MacosApi platform("a.heic", &settings);
    EXPECT_TRUE(run(platform).empty());
    EXPECT_TRUE(platform.failed());
    EXPECT_TRUE(platform.makeFullSizeLoader());
}

TEST(UniLoader, RawFilesComeAtHalfSizeFirst) {
    EditSettings settings;
    const std::string path = writeDng(dngFile({96, 64}));
    const auto reduced = makeUniLoader(path, &settings, true, true, 2);
    const cv::Mat blocks = run(*reduced);
    // Reduced means less detail, not fewer pixels: the picture already has its final 96 x 64.
    ASSERT_EQ(blocks.size(), cv::Size(96, 64));
    EXPECT_EQ(blocks.type(), CV_16UC3);
    EXPECT_TRUE(reduced->isReduced());
    cv::Mat half, doubled;
    // Taking one pixel of each 2 x 2 block and doubling it again gives back the same picture only
    // if each block has a single colour.
    cv::resize(blocks, half, {}, 0.5, 0.5, cv::INTER_NEAREST);
    cv::resize(half, doubled, {}, 2, 2, cv::INTER_NEAREST);
    EXPECT_EQ(difference(doubled, blocks), 0);

    const auto full = reduced->makeFullSizeLoader();
    const cv::Mat image = run(*full);
    EXPECT_FALSE(full->isReduced());
    ASSERT_EQ(image.size(), blocks.size());
    EXPECT_EQ(image.type(), CV_16UC3);
    // Some pixels must differ from the blocks, or the second loader would have brought no more
    // detail.
    EXPECT_GT(difference(image, blocks), 0);
    // The scene is 0.5, 0.5, 0.25 in linear light here, which is BGR 137, 188, 188 in 8 bits of sRGB.
    const cv::Vec3w middle = image.at<cv::Vec3w>(32, 48);
    // The pixel at row 32, column 48 is the centre of 96 x 64. Dividing by 257 turns its 16 bits
    // into the scale of 8.
    EXPECT_NEAR(middle[0] / 257.0, 137, 3);
    EXPECT_NEAR(middle[1] / 257.0, 188, 3);
    EXPECT_NEAR(middle[2] / 257.0, 188, 3);
}

TEST(UniLoader, RawFilesOfOddSizesAreAsLargeAtHalfSize) {
    // The four Exif orientations that turn without mirroring: upright, half a turn and the two
    // quarter turns.
    for (const int orientation : {1, 3, 6, 8}) {
        SCOPED_TRACE(orientation);
        EditSettings settings;
        const auto reduced =
            makeUniLoader(writeDng(dngFile({95, 63}, orientation)), &settings, true, false, 1);
        const cv::Mat blocks = run(*reduced), image = run(*reduced->makeFullSizeLoader());
        ASSERT_EQ(blocks.size(), image.size());
        // Rows must follow each other without gaps. A mere view of 95 columns into a 96 wide
        // picture would fail here.
        EXPECT_TRUE(blocks.isContinuous());
        // On the sensor, the first block is whole.
        cv::Mat sensor = blocks;
        // Undoes the turn, for example orientation 6, which is shown clockwise, by a
        // counterclockwise one. With an odd size the last block is cut, and after a half turn that
        // cut block would lie at the first row and column.
        if (orientation != 1)
            cv::rotate(blocks, sensor,
                       orientation == 3   ? cv::ROTATE_180
                       : orientation == 6 ? cv::ROTATE_90_COUNTERCLOCKWISE
                                          : cv::ROTATE_90_CLOCKWISE);
        EXPECT_EQ(sensor.size(), cv::Size(95, 63));
        EXPECT_EQ(difference(sensor.row(0), sensor.row(1)), 0);
        EXPECT_EQ(difference(sensor.col(0), sensor.col(1)), 0);
    }
}

TEST(UniLoader, RawFilesFollowTheirOrientation) {
    EditSettings settings;
    // Orientation 6 is a quarter turn, so width and height change places.
    const auto loader = makeUniLoader(writeDng(dngFile({96, 64}, 6)), &settings, true, false, 0);
    EXPECT_EQ(run(*loader).size(), cv::Size(64, 96));
}

TEST(UniLoader, RawFilesAreDevelopedAnewForNewSettings) {
    EditSettings settings;
    const std::string path = writeDng(dngFile({96, 64}));
    const auto loader = makeUniLoader(path, &settings, true, false, 0);
    // The clone keeps these pixels apart from whatever the next process does to the loader's
    // image.
    const cv::Mat asShot = run(*loader).clone();

    settings.orv_raw.white_balance = "custom";
    settings.orv_raw.wb_warmth.value = 100;
    // No second load: process alone has to pick up the changed settings.
    loader->process();
    const cv::Mat warm = loader->image().clone();
    // Pixels are BGR, so index 2 minus index 0 is red minus blue, which grows as the picture gets
    // warmer.
    EXPECT_GT(cv::mean(warm)[2] - cv::mean(warm)[0], cv::mean(asShot)[2] - cv::mean(asShot)[0] + 10);
    // A fresh loader must reach the identical picture, which shows that nothing of the earlier
    // development lingers in the first one.
    EXPECT_EQ(difference(run(*makeUniLoader(path, &settings, true, false, 0)), warm), 0);

    settings.orv_raw = {};
    loader->process();
    EXPECT_EQ(difference(loader->image(), asShot), 0);
}

TEST(UniLoader, CustomWhiteBalanceStartsFromTheShot) {
    const std::array<float, 4> asShot = {2, 1, 1.5F, 1};
    // Warmth 100 multiplies red by 1.5 and blue by 0.5: 2 becomes 3 and 1.5 becomes 0.75, while
    // both greens stay.
    EXPECT_THAT(customWhiteBalance(asShot, 100, 0), Pointwise(FloatEq(), {3.F, 1.F, 0.75F, 1.F}));
    const float green = 1 / 1.3333F;
    // Tint 100 divides both greens by 1.3333, giving about 0.75, and leaves red and blue alone.
    EXPECT_THAT(customWhiteBalance(asShot, 0, 100), Pointwise(FloatEq(), {2.F, green, 1.5F, green}));
}

TEST(UniLoader, ThePicturesSizeIsKnownBeforeItIsDecoded) {
    const std::string upright = writePicture("upright.jpg", gradient({60, 40}, CV_8UC3));
    const std::string turned = writePicture("turned.jpg", gradient({60, 40}, CV_8UC3));
    ImageMetadata metadata;
    metadata.exif["Exif.Image.Orientation"] = uint16_t{6};
    ASSERT_TRUE(putMetadata(turned, metadata));
    const std::string tiff = writePicture("size.tif", gradient({60, 40}, CV_8UC3));
    const std::string png = writePicture("size.png", gradient({60, 40}, CV_8UC3));
    const std::string turnedTiff = testFile("imageio/tiff/rgb16-turned-6.tif");
    const std::string bigTiff = testFile("imageio/tiff/rgb16-bigtiff.tif");
    for (const std::string& path :
         {upright, turned, tiff, turnedTiff, bigTiff, png, writeDng(dngFile({61, 41}, 6))}) {
        EditSettings settings;
        // The decoded picture is the measure, so the size read in advance must already respect the
        // orientation: the 61 x 41 raw file counts as 41 x 61.
        EXPECT_EQ(readPictureSize(path), run(*makeUniLoader(path, &settings, true, false, 0)).size()) << path;
    }
    EXPECT_TRUE(readPictureSize("missing.jpg").empty());
    EXPECT_TRUE(readPictureSize("missing.dng").empty());
}
