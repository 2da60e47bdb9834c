/*
 * Sends made-up metadata through putMetadata and readImageMetadata and checks what arrives in JPEG
 * and TIFF files. Most tests start from fromParis, change a few tags, write them to a fresh
 * picture and read them back into a second ImageMetadata. Some also search the raw bytes of the
 * file, since a forgotten copy may lie in a block that the reader doesn't report. The remaining
 * tests cover unreadable files, BigTIFF and use from several threads.
 */
#include "imageio/ImageMetadata.h"

#include "imageio/ExifSummary.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <atomic>
#include <gmock/gmock.h>
#include <opencv2/imgcodecs.hpp>
#include <thread>

using testing::HasSubstr;
using testing::Not;

namespace {
/// Of a shot in Paris, taken with the camera turned.
ImageMetadata fromParis() {
    ImageMetadata metadata;
    metadata.exif["Exif.Image.Make"] = "Maker";
    metadata.exif["Exif.Image.Orientation"] = uint16_t{6};
    metadata.exif["Exif.Photo.DateTimeOriginal"] = "2025:03:02 09:05:03";
    metadata.exif["Exif.GPSInfo.GPSVersionID"] = "2 3 0 0";
    metadata.exif["Exif.GPSInfo.GPSLatitudeRef"] = "N";
    metadata.iptc["Iptc.Application2.City"] = "Paris";
    // Contains the city's name too, so one search of the file for "Paris" also finds a country
    // that was left behind.
    metadata.iptc["Iptc.Application2.CountryName"] = "Paris-France";
    metadata.iptc["Iptc.Application2.Caption"] = "Holiday";
    metadata.xmp["Xmp.dc.creator"] = "Jo";
    metadata.xmp["Xmp.tiff.Orientation"] = "6";
    metadata.xmp["Xmp.photoshop.City"] = "Paris";
    // Starts like the City property but is a different one; a filter that compared just the
    // beginning of the key would wrongly remove it.
    metadata.xmp["Xmp.photoshop.CityPlan"] = "kept";
    metadata.xmp["Xmp.exif.GPSLatitude"] = "48,51N";
    // Has to come before the drone keys are built, because Exiv2 throws for an XMP key whose
    // prefix it doesn't know.
    Exiv2::XmpProperties::registerNs("http://ns.example.org/drone/1.0/", "drone");
    // The names differ in case, spelling and length, so a fixed list of the usual GPS keys would
    // miss some. They share one value, which the test can look for in the written file.
    for (const char* name : {"Latitude", "longitude", "HomeLongtitude", "GpsPosition", "TargetLat"})
        metadata.xmp[std::string("Xmp.drone.") + name] = "48,51N";
    // The bag is added empty, before its first item, so that the item has a parent of the right
    // array type. XMP counts array items from 1.
    Exiv2::XmpTextValue places;
    places.setXmpArrayType(Exiv2::XmpValue::xaBag);
    metadata.xmp.add(Exiv2::XmpKey("Xmp.iptcExt.LocationShown"), &places);
    metadata.xmp["Xmp.iptcExt.LocationShown[1]/iptcExt:City"] = "Paris";
    return metadata;
}

// Looks a key up without changing the data. Indexing with [] would add a missing key, so it can't
// be used to check that something is absent.
template <class Data, class Key>
bool has(const Data& data, const char* key) {
    return data.findKey(Key(key)) != data.end();
}
} // namespace

TEST(ImageMetadata, MovesBetweenFilesWithoutTouchingThePixels) {
    // Size and depth differ from those of both targets, so a tag that describes the source's
    // pixels would be wrong in either of them.
    const std::string source = writePicture("source.tif", gradient({30, 20}, CV_16UC3));
    ASSERT_TRUE(putMetadata(source, fromParis()));
    for (const char* name : {"target.jpg", "target.tif"}) {
        const std::string target = writePicture(name, gradient({50, 40}, CV_8UC3));
        const cv::Mat before = cv::imread(target, cv::IMREAD_UNCHANGED);
        ImageMetadata metadata;
        ASSERT_TRUE(readImageMetadata(source, metadata));
        // From here on come tags that are true of some other file: a DNG version, a size of 6000 x
        // 4000 and a thumbnail. In TIFF, subfile type 0 marks a full picture, so a leftover
        // SubImage1 could pass for the main one and spoil the 50 x 40 expected below.
        metadata.exif["Exif.Image.DNGVersion"] = "1 4 0 0";
        metadata.exif["Exif.Photo.PixelXDimension"] = uint32_t{6000};
        metadata.exif["Exif.SubImage1.NewSubfileType"] = uint32_t{0};
        metadata.exif["Exif.SubImage1.ImageWidth"] = uint32_t{6000};
        metadata.exif["Exif.SubImage1.ImageLength"] = uint32_t{4000};
        // The 8 is the length of the text without its closing zero. The bytes needn't be a real
        // JPEG, since the test just searches for them later.
        Exiv2::ExifThumb(metadata.exif).setJpegThumbnail(reinterpret_cast<const Exiv2::byte*>("old look"), 8);
        stripLocation(metadata);
        resetOrientation(metadata);
        // The empty string stands for a print profile that wasn't used: its property must be
        // absent from the file, not present and empty.
        addAppInfo(metadata, "Film", "", "Orvitone Desktop 1.1");
        ASSERT_TRUE(putMetadata(target, metadata));

        ImageMetadata copied;
        ASSERT_TRUE(readImageMetadata(target, copied));
        EXPECT_EQ(copied.exif["Exif.Image.Make"].toString(), "Maker");
        EXPECT_EQ(copied.exif["Exif.Image.Orientation"].toString(), "1");
        EXPECT_EQ(copied.exif["Exif.Image.Software"].toString(), "Orvitone Desktop 1.1");
        EXPECT_EQ(copied.iptc["Iptc.Application2.Caption"].toString(), "Holiday");
        EXPECT_EQ(copied.xmp["Xmp.dc.creator"].toString(), "Jo");
        EXPECT_EQ(copied.xmp["Xmp.orvitone.FilmProfile"].toString(), "Film");
        EXPECT_EQ(copied.xmp["Xmp.photoshop.CityPlan"].toString(), "kept");
        EXPECT_FALSE((has<Exiv2::XmpData, Exiv2::XmpKey>(copied.xmp, "Xmp.orvitone.PrintProfile")));
        // Left at 6, it would contradict the Exif orientation, which is now 1, and a reader that
        // prefers XMP would turn the picture once more.
        EXPECT_FALSE((has<Exiv2::XmpData, Exiv2::XmpKey>(copied.xmp, "Xmp.tiff.Orientation")));
        EXPECT_FALSE((has<Exiv2::ExifData, Exiv2::ExifKey>(copied.exif, "Exif.GPSInfo.GPSVersionID")));
        // Neither does any other corner of the file remember the place.
        EXPECT_THAT(readFile(target), Not(HasSubstr("Paris")));
        // The drone and GPS fields hold this coordinate and no place name, so the search for the
        // city can't find them.
        EXPECT_THAT(readFile(target), Not(HasSubstr("48,51N")));

        // Nor does it claim the pixels of the old one.
        EXPECT_EQ(readImageDimensions(target), std::pair(50, 40));
        for (const char* key :
             {"Exif.Image.DNGVersion", "Exif.Photo.PixelXDimension", "Exif.Thumbnail.Compression"})
            EXPECT_FALSE((has<Exiv2::ExifData, Exiv2::ExifKey>(copied.exif, key))) << key;
        EXPECT_THAT(readFile(target), Not(HasSubstr("old look")));
        // IMREAD_UNCHANGED ignores the orientation tag, so the stored pixels are compared. Even
        // the JPEG must show a difference of 0, which a second lossy encoding would be likely to
        // break.
        const cv::Mat after = cv::imread(target, cv::IMREAD_UNCHANGED);
        EXPECT_EQ(difference(before, after), 0);
    }
}

TEST(ImageMetadata, DescribesThePixelsOfTheFileThatItGoesTo) {
    ImageMetadata metadata = fromParis();
    // In Exif, 65535 means an uncalibrated colour space. The targets are plain 8-bit pictures, so
    // the value has to be replaced by 1, sRGB, and the interoperability index that goes with the
    // old one has to disappear.
    metadata.exif["Exif.Photo.ColorSpace"] = uint16_t{65535};
    metadata.exif["Exif.Iop.InteroperabilityIndex"] = "R03";
    const char* const pixelTags[] = {"Exif.Image.ImageWidth", "Exif.Image.Compression",
                                     "Exif.Image.TileWidth", "Exif.Image.PageNumber"};
    // No target has a side or a setting of 6000, so this value found in a written file can only
    // come from here.
    for (const char* key : pixelTags)
        metadata.exif[key] = uint16_t{6000};
    metadata.exif["Exif.Image.CFARepeatPatternDim"] = uint16_t{2};
    metadata.exif["Exif.Image.ColorMatrix1"] = "1/1 0/1 0/1 0/1 1/1 0/1 0/1 0/1 1/1";
    metadata.exif["Exif.Image.LensInfo"] = "50/1 50/1 2/1 2/1";
    metadata.xmp["Xmp.photoshop.ICCProfile"] = "Adobe RGB (1998)";
    for (const char* block : {"Exif.Image.InterColorProfile", "Exif.Image.ImageResources"}) {
        // With 70000 dots the block is larger than a JPEG segment, whose 16-bit length ends at
        // 65535. The words after the dots are what the test looks for in the written file.
        std::string bytes(70000, '.');
        bytes += "the old picture";
        Exiv2::DataValue value(reinterpret_cast<const Exiv2::byte*>(bytes.data()),
                               static_cast<long>(bytes.size()));
        metadata.exif.add(Exiv2::ExifKey(block), &value);
    }
    for (const char* name : {"new.jpg", "new.tif"}) {
        SCOPED_TRACE(name);
        const std::string path = writePicture(name, gradient({50, 40}, CV_8UC3));
        ASSERT_TRUE(putMetadata(path, metadata));
        ImageMetadata written;
        ASSERT_TRUE(readImageMetadata(path, written));
        EXPECT_EQ(written.exif["Exif.Photo.ColorSpace"].toLong(), 1);
        EXPECT_EQ(written.exif["Exif.Image.Make"].toString(), "Maker");
        // DNG defines this tag, as it does ColorMatrix1, but it describes the lens and not the
        // stored samples, so it stays while the matrix goes.
        EXPECT_EQ(written.exif["Exif.Image.LensInfo"].toString(), "50/1 50/1 2/1 2/1");
        for (const char* key :
             {"Exif.Iop.InteroperabilityIndex", "Exif.Image.CFARepeatPatternDim", "Exif.Image.ColorMatrix1"})
            EXPECT_FALSE((has<Exiv2::ExifData, Exiv2::ExifKey>(written.exif, key))) << key;
        EXPECT_FALSE((has<Exiv2::XmpData, Exiv2::XmpKey>(written.xmp, "Xmp.photoshop.ICCProfile")));
        for (const char* key : pixelTags) {
            const auto tag = written.exif.findKey(Exiv2::ExifKey(key));
            // A TIFF needs a width and a compression of its own, so the tag may exist. It just
            // mustn't carry the 6000 that was passed in.
            EXPECT_TRUE(tag == written.exif.end() || tag->toLong() != 6000) << key;
        }
        EXPECT_EQ(readImageDimensions(path), std::pair(50, 40));
        EXPECT_THAT(readFile(path), Not(HasSubstr("the old picture")));
    }
}

TEST(ImageMetadata, WhatAJpegCannotHoldIsLeftOutAlone) {
    ImageMetadata metadata = fromParis();
    // Each of the two texts is longer than the 65535 bytes a segment can hold. The Exif comment
    // has to give way without taking Make along, and the long XMP description mustn't cost the
    // creator.
    metadata.exif["Exif.Photo.UserComment"] = std::string(70000, 'x');
    metadata.xmp["Xmp.dc.description"] = std::string(70000, 'x');
    const std::string path = writePicture("small-blocks.jpg", gradient({50, 40}, CV_8UC3));
    // Leaving out what doesn't fit counts as success, so callers can't learn from the result that
    // a tag was dropped.
    ASSERT_TRUE(putMetadata(path, metadata));
    ImageMetadata written;
    ASSERT_TRUE(readImageMetadata(path, written));
    EXPECT_EQ(written.exif["Exif.Image.Make"].toString(), "Maker");
    EXPECT_EQ(written.xmp["Xmp.dc.creator"].toString(), "Jo");
    EXPECT_FALSE((has<Exiv2::ExifData, Exiv2::ExifKey>(written.exif, "Exif.Photo.UserComment")));
}

TEST(ImageMetadata, ALongEditingHistoryCostsAJpegNothingElse) {
    ImageMetadata metadata = fromParis();
    // At 2000 bytes this is longer than each history entry of 100. Dropping the largest single
    // property first would therefore lose the rights and still not make the rest fit.
    metadata.xmp["Xmp.dc.rights"] = std::string(2000, 'c');
    metadata.xmp["Xmp.crs.Exposure2012"] = "1";
    Exiv2::XmpTextValue list;
    list.setXmpArrayType(Exiv2::XmpValue::xaSeq);
    metadata.xmp.add(Exiv2::XmpKey("Xmp.xmpMM.History"), &list);
    // The values alone make 1000 * 100 = 100000 bytes, well over one segment, though each entry is
    // small. The history has to go as a whole.
    for (int i = 1; i <= 1000; ++i)
        metadata.xmp["Xmp.xmpMM.History[" + std::to_string(i) + "]/stEvt:changed"] = std::string(100, 'h');
    const std::string path = writePicture("long-history.jpg", gradient({50, 40}, CV_8UC3));
    ASSERT_TRUE(putMetadata(path, metadata));
    ImageMetadata written;
    ASSERT_TRUE(readImageMetadata(path, written));
    for (const char* key : {"Xmp.dc.rights", "Xmp.dc.creator", "Xmp.photoshop.City", "Xmp.exif.GPSLatitude"})
        EXPECT_TRUE((has<Exiv2::XmpData, Exiv2::XmpKey>(written.xmp, key))) << key;
    // The exposure setting is tiny, yet it goes together with the history: editing data gives way
    // before authorship, rights and place.
    for (const char* key : {"Xmp.xmpMM.History", "Xmp.crs.Exposure2012"})
        EXPECT_FALSE((has<Exiv2::XmpData, Exiv2::XmpKey>(written.xmp, key))) << key;
}

TEST(ImageMetadata, ReportsFilesThatCannotBeReadOrWritten) {
    // The folder doesn't exist either, so the path can't be opened in any way.
    const std::string missing = testDataDir() / "no folder" / "a.jpg";
    ImageMetadata metadata;
    EXPECT_FALSE(readImageMetadata(missing, metadata));

    const std::string text = testDataDir() / "text.jpg";
    // The suffix promises a JPEG but the content has no such header. putMetadata must return false
    // and leave the text in place instead of replacing it with an empty or half-written file.
    writeFile(text, "a text that is long enough to look for a header in it");
    EXPECT_FALSE(putMetadata(text, metadata));
    EXPECT_THAT(readFile(text), HasSubstr("a text"));
}

TEST(ImageMetadata, ReportsARawFileWhoseHeaderPointsBeyondEverything) {
    const std::string path = testDataDir() / "damaged.raf";
    // The first eight letters pass for a RAF header. In the 200 bytes after them each 32-bit
    // offset or length reads as 0xFFFFFFFF, far beyond the 208 bytes of the file, so following one
    // unchecked would read out of bounds.
    const std::string bytes = "FUJIFILM" + std::string(200, '\xFF');
    writeFile(path, bytes);
    ImageMetadata metadata;
    EXPECT_FALSE(readImageMetadata(path, metadata));
    EXPECT_EQ(readIccProfile(QByteArray::fromStdString(bytes)), "");
}

TEST(ImageMetadata, BigTiffsTellAsMuchAsOthers) {
    // BigTIFF has a different header and 64-bit offsets, which a reader of classic TIFF can't
    // follow. Size, summary, Exif, resolution and XMP are therefore each asked for once.
    const std::string path = testFile("imageio/colors/adobe-rgb-big.tif");
    EXPECT_EQ(readImageDimensions(path), std::pair(32, 8));
    EXPECT_EQ(readExifSummary(path).make, "Maker");
    EXPECT_EQ(readExifSummary(path).exposureTime, "1/250");
    ImageMetadata metadata;
    ASSERT_TRUE(readImageMetadata(path, metadata));
    EXPECT_EQ(metadata.exif["Exif.Image.Artist"].toString(), "Jo");
    EXPECT_EQ(resolutionOf(metadata).x, 300);
    EXPECT_EQ(metadata.xmp["Xmp.photoshop.City"].toString(), "Paris");
}

TEST(ImageMetadata, MayBeReadAndWrittenOnManyThreads) {
    // Eight threads make 40 round trips each, 320 in all, and every thread has its own file. What
    // they share is the state inside the libraries, such as Exiv2's XMP toolkit, and this counter,
    // which is why it is atomic.
    std::atomic<int> faults = 0;
    const auto work = [&](const std::string& path) {
        for (int i = 0; i < 40; ++i) {
            ImageMetadata written = fromParis();
            // The number changes with every round, so finding the metadata of the round before
            // counts as a fault too.
            addAppInfo(written, std::to_string(i), "", "");
            ImageMetadata metadata;
            const bool done = putMetadata(path, written) && readImageMetadata(path, metadata);
            faults += !done || metadata.xmp["Xmp.orvitone.FilmProfile"].toString() != std::to_string(i);
        }
    };
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back(work,
                             writePicture("thread" + std::to_string(i) + ".jpg", gradient({8, 8}, CV_8UC3)));
    // Destroying a jthread joins it. Without this line, faults would be compared while threads are
    // still at work.
    threads.clear();
    EXPECT_EQ(faults, 0);
}
