/*
 * Writes chosen Exif tags into small JPEGs and reads them back as an ExifSummary, which pins how
 * stored rationals become the text shown to the user. The dimension tests read the size of
 * pictures with and without tags, and of files that hold no picture. The helper pictureWith passes
 * the same file name each time, so read one picture before making the next.
 */
#include "imageio/ExifSummary.h"

#include "imageio/ImageMetadata.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <gtest/gtest.h>

namespace {
std::string pictureWith(const std::vector<std::pair<std::string, std::string>>& tags) {
    // The name mixes Cyrillic and Chinese characters, so tests that use it also take a non-ASCII
    // path through the metadata code.
    const std::string path = writePicture("Снимок 写真.jpg", gradient({40, 20}, CV_8UC3));
    ImageMetadata metadata;
    for (const auto& [key, value] : tags)
        metadata.exif[key] = value;
    // EXPECT, because ASSERT can only be used in functions that return void.
    EXPECT_TRUE(putMetadata(path, metadata));
    return path;
}
} // namespace

TEST(ExifSummary, TellsTheShootingFacts) {
    const std::string path = pictureWith({{"Exif.Image.Make", "Maker"},
                                          {"Exif.Image.Model", "One"},
                                          {"Exif.Photo.LensModel", "50mm"},
                                          {"Exif.Photo.DateTimeOriginal", "2025:03:02 09:05:03"},
                                          {"Exif.Photo.ISOSpeedRatings", "400"},
                                          {"Exif.Photo.FNumber", "28/10"},
                                          {"Exif.Photo.ExposureTime", "10/1250"},
                                          {"Exif.Photo.FocalLength", "247/10"}});
    // 28/10 becomes 2.8 and 10/1250 is reduced to 1/125, while 247/10 = 24.7 is cut to 24, not
    // rounded.
    const ExifSummary summary = readExifSummary(path);
    EXPECT_EQ(summary.make, "Maker");
    EXPECT_EQ(summary.model, "One");
    EXPECT_EQ(summary.lens, "50mm");
    EXPECT_EQ(summary.dateTaken, "2025:03:02 09:05:03");
    EXPECT_EQ(summary.iso, 400);
    EXPECT_EQ(summary.fNumber, "f/2.8");
    EXPECT_EQ(summary.exposureTime, "1/125");
    EXPECT_EQ(summary.focalLength, 24);
}

TEST(ExifSummary, WritesExposureTimesAsPhotographersDo) {
    // Below one second the text is 1/n with a whole n: 2/3 inverts to 1.5, which is cut to 1. From
    // one second on it is a count of seconds. A zero on either side yields no time.
    const std::pair<const char*, const char*> cases[] = {{"1/4000", "1/4000"}, {"2/3", "1/1"},  {"1/1", "1s"},
                                                         {"13/10", "1.3s"},    {"30/1", "30s"}, {"0/0", ""},
                                                         {"0/5", ""}};
    for (const auto& [stored, shown] : cases)
        EXPECT_EQ(readExifSummary(pictureWith({{"Exif.Photo.ExposureTime", stored}})).exposureTime, shown);
}

TEST(ExifSummary, SurvivesRationalsThatCannotBeDivided) {
    // Read as signed 32-bit numbers, the focal length is the smallest int divided by -1, which
    // overflows. Its result is left open here; the read just has to return.
    const ExifSummary summary = readExifSummary(pictureWith({
        {"Exif.Photo.FocalLength", "2147483648/4294967295"},
        {"Exif.Photo.FNumber", "1/0"},
    }));
    EXPECT_EQ(summary.fNumber, "");
}

TEST(ImageDimensions, ComeWithoutExifAndAsStored) {
    const std::string path = writePicture("plain.png", gradient({40, 20}, CV_8UC3));
    EXPECT_EQ(readImageDimensions(path), std::pair(40, 20));
    // Orientation 6 asks viewers for a quarter turn, yet the stored 40 by 20 is reported, not 20
    // by 40.
    EXPECT_EQ(readImageDimensions(pictureWith({{"Exif.Image.Orientation", "6"}})), std::pair(40, 20));
}

TEST(ImageDimensions, AreUnknownForWhatIsNoPicture) {
    for (const char* content : {"", "short text", "a text that is long enough to look for a header in it"}) {
        const std::string path = testDataDir() / "text.jpg";
        writeFile(path, content);
        EXPECT_FALSE(readImageDimensions(path));
        EXPECT_EQ(readExifSummary(path).make, "");
    }
    EXPECT_FALSE(readImageDimensions(testDataDir() / "missing.jpg"));
}
