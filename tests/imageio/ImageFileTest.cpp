/*
 * Pins how picture files are read and saved. imreadBgr8 delivers 8-bit BGR, imreadBgr8or16 keeps
 * 16 bits for some deeper files, and both return an empty image for a file they can't read.
 * save_image goes by the extension, takes RGBA floats or BGR integers, throws on failure and
 * returns the path it has written, which may differ from the one asked for. Most saving tests
 * therefore check both the returned path or folder and the bytes on disk.
 */
#include "imageio/ImageFile.h"

#include "support/Pictures.h"
#include "support/TestData.h"

#include <gmock/gmock.h>
#include <opencv2/imgcodecs.hpp>

namespace fs = std::filesystem;

TEST(ImageFile, DeliversTheThreeFormsWhateverTheFileHolds) {
    struct Case {
        const char* name;
        int fileType, deepType;
    };
    // Grey is spread over three channels and alpha is dropped. Only files with 16-bit samples give
    // 16 bits; the others stay at 8 in both functions.
    const Case cases[] = {{"rgb.png", CV_8UC3, CV_8UC3},         {"grey.png", CV_8UC1, CV_8UC3},
                          {"alpha.png", CV_8UC4, CV_8UC3},       {"deep-grey.png", CV_16UC1, CV_16UC3},
                          {"deep.tif", CV_16UC3, CV_16UC3},      {"photo.jpg", CV_8UC3, CV_8UC3},
                          {"снимок 写真.png", CV_8UC3, CV_8UC3}, {"grey-photo.jpg", CV_8UC1, CV_8UC3}};
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.name);
        const std::string path = writePicture(expected.name, gradient({21, 13}, expected.fileType));
        EXPECT_EQ(imreadBgr8(path).type(), CV_8UC3);
        EXPECT_EQ(imreadBgr8(path).size(), cv::Size(21, 13));
        EXPECT_EQ(imreadBgr8or16(path).type(), expected.deepType);
    }
}

// The files were written by ImageMagick and the tools of libtiff. All show the same picture, or its grey
// counterpart.
TEST(ImageFile, ReadsTheTiffsOfOtherPrograms) {
    // Even an exact match leaves one 8-bit level for rounding.
    constexpr double exact = 1 / 255.0, rounded = 2.5 / 255.0;
    struct Case {
        const char* name;
        int deepType;
        bool isGrey = false;
        double tolerance = exact;
    };
    // Samples of 12 and 16 bits, half floats included, are expected as 16 bits, but 32-bit
    // integers and floats of 32 or 64 bits as 8. With 4 bits the levels are 255 / 15 = 17 apart,
    // so rounding can be off by 8.5, which explains the tolerance of 9 for grey4.
    const Case cases[] = {{"rgb8-lzw", CV_8UC3},
                          {"rgb8-planar", CV_8UC3},
                          {"rgb8-planar-tiles", CV_8UC3},
                          {"rgb8-ycbcr-jpeg", CV_8UC3, false, 25 / 255.0},
                          {"rgb8-palette", CV_8UC3},
                          {"rgb8-alpha", CV_8UC3},
                          {"rgb12", CV_16UC3},
                          {"rgb16-big-endian", CV_16UC3},
                          {"rgb16-bigtiff", CV_16UC3},
                          {"rgb16-planar", CV_16UC3},
                          {"rgb16-tiles", CV_16UC3},
                          {"rgb16-strips", CV_16UC3},
                          {"rgb16-alpha", CV_16UC3},
                          {"rgb16-premultiplied", CV_16UC3},
                          {"rgb16-turned-3", CV_16UC3},
                          {"rgb16-turned-6", CV_16UC3},
                          {"rgb32", CV_8UC3},
                          {"rgb-float16", CV_16UC3},
                          {"rgb-float32", CV_8UC3},
                          {"rgb-float32-planar", CV_8UC3},
                          {"rgb-float64", CV_8UC3},
                          {"cmyk8", CV_8UC3, false, rounded},
                          {"cmyk16", CV_16UC3},
                          {"grey4", CV_8UC3, true, 9 / 255.0},
                          {"grey8-white-is-zero", CV_8UC3, true},
                          {"grey16-white-is-zero", CV_16UC3, true},
                          {"grey16-alpha", CV_16UC3, true},
                          {"grey-float32", CV_8UC3, true}};
    cv::Mat color(7, 10, CV_32FC3), grey(color.size(), CV_32FC3);
    for (int y = 0; y < color.rows; ++y)
        for (int x = 0; x < color.cols; ++x) {
            const auto across = static_cast<float>(x), down = static_cast<float>(y);
            // In BGR order: blue is constant, green reaches 1 in the last row (6 / 6) and red in
            // the last column (9 / 9). Grey reaches 1 in the far corner, (9 + 6) / 15.
            color.at<cv::Vec3f>(y, x) = {0.2F, down / 6, across / 9};
            grey.at<cv::Vec3f>(y, x) = cv::Vec3f::all((across + down) / 15);
        }
    for (const Case& file : cases) {
        SCOPED_TRACE(file.name);
        const std::string path = testFile(std::string("imageio/tiff/") + file.name + ".tif");
        for (const auto& [picture, type] :
             {std::pair(imreadBgr8(path), CV_8UC3), std::pair(imreadBgr8or16(path), file.deepType)}) {
            ASSERT_EQ(picture.type(), type);
            cv::Mat values;
            // Brings both depths to the range 0 to 1, so that one set of expected values and
            // tolerances serves them all.
            picture.convertTo(values, CV_32F, type == CV_8UC3 ? 1 / 255.0 : 1 / 65535.0);
            EXPECT_LE(difference(values, file.isGrey ? grey : color), file.tolerance + 1e-6);
        }
    }
}

TEST(ImageFile, DamagedFilesGiveAnEmptyImage) {
    const std::string photo = readFile(writePicture("whole.jpg", gradient({64, 64}, CV_8UC3)));
    // The first 100 bytes of a JPEG end within its headers. As 8-bit BGR, the claimed sizes would
    // take about 14.7, 12.7 and 1.2 GB, far more than such files could fill.
    const std::string cases[] = {"",
                                 "no picture",
                                 photo.substr(0, 100),
                                 pngThatClaims(70000, 70000),
                                 jpegThatClaims(65000, 65000),
                                 jpegThatClaims(20000, 20000)};
    for (const std::string& bytes : cases) {
        const fs::path path = testDataDir() / "damaged.jpg";
        writeFile(path, bytes);
        EXPECT_TRUE(imreadBgr8(path).empty());
        EXPECT_TRUE(imreadBgr8or16(path).empty());
    }
    EXPECT_TRUE(imreadBgr8(testDataDir() / "missing.jpg").empty());
}

TEST(ImageFile, SavesInTheDepthThatTheFormatTakes) {
    const fs::path folder = testDataDir() / "новая папка";
    fs::create_directory(folder);
    // The three pictures stand for the same colour. The floats are RGBA: red 1.2 is clipped to
    // 65535, green 0.5 × 65535 = 32767.5 rounds to 32768 and blue -0.1 is clipped to 0, which in
    // BGR order is the deep picture.
    const cv::Mat floats(4, 4, CV_32FC4, {1.2, 0.5, -0.1, 1});
    const cv::Mat deep(4, 4, CV_16UC3, {0, 32768, 65535}), bytes(4, 4, CV_8UC3, {0, 128, 255});
    for (const cv::Mat& picture : {floats, deep, bytes}) {
        SCOPED_TRACE(picture.type());
        ASSERT_NO_THROW(save_image(picture, folder / "a.TIF", 95, 16));
        // Going from 8 to 16 bits multiplies by 257, so 255 becomes 65535, but 128 becomes 32896
        // and not the 32768 of the other two. The way back has one result for all: 32768 / 257 is
        // just above 127.5 and rounds to 128.
        const cv::Mat expected =
            picture.type() == CV_8UC3 ? cv::Mat(4, 4, CV_16UC3, {0, 128 * 257, 65535}) : deep;
        EXPECT_EQ(difference(imreadBgr8or16(folder / "a.TIF"), expected), 0);
        ASSERT_NO_THROW(save_image(picture, folder / "b.tiff", 95, 8));
        EXPECT_EQ(difference(imreadBgr8or16(folder / "b.tiff"), bytes), 0);
        // If the files stayed, the next picture would be saved under another name and the old one
        // read again.
        fs::remove(folder / "a.TIF");
        fs::remove(folder / "b.tiff");
    }
    const cv::Mat detailed = gradient({200, 100}, CV_32FC4);
    // Asking for 16 bits is no error for a JPEG.
    ASSERT_NO_THROW(save_image(detailed, folder / "low.jpg", 10, 16));
    ASSERT_NO_THROW(save_image(detailed, folder / "high.jpg", 100, 16));
    EXPECT_LT(fs::file_size(folder / "low.jpg"), fs::file_size(folder / "high.jpg"));

    // save_image doesn't write to a RAW file's extension; the picture goes into a JPEG beside it,
    // and the camera's file keeps its bytes.
    writeFile(folder / "b.nef", "the camera's own");
    ASSERT_NO_THROW(save_image(floats, folder / "b.nef", 95, 8));
    EXPECT_EQ(readFile(folder / "b.nef"), "the camera's own");
    EXPECT_FALSE(imreadBgr8(folder / "b.jpg").empty());
}

TEST(ImageFile, AFailedSaveLeavesOnlyWhatWasThere) {
    const cv::Mat picture = gradient({8, 8}, CV_32FC4);
    const fs::path folder = testDataDir() / "failed", earlier = folder / "earlier.jpg";
    writeFile(earlier, "earlier");
    // An existing file isn't replaced; the new one gets a number.
    EXPECT_EQ(save_image(picture, earlier, 95, 8), folder / "earlier_1.jpg");
    EXPECT_EQ(readFile(earlier), "earlier");
    // Refused in turn: an unknown extension, a folder that doesn't exist and isn't created, floats
    // without an alpha channel, and an empty picture.
    EXPECT_ANY_THROW(save_image(picture, folder / "a.abc", 95, 8));
    EXPECT_ANY_THROW(save_image(picture, folder / "missing" / "x.jpg", 95, 8));
    EXPECT_ANY_THROW(save_image(gradient({8, 8}, CV_32FC3), folder / "three-floats.jpg", 95, 8));
    EXPECT_ANY_THROW(save_image({}, folder / "nothing.jpg", 95, 8));
    // Just the earlier file and its numbered neighbour; no failed save has left a partial file
    // behind.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2);
}

TEST(ImageFile, TooLongNamesAreCutBetweenCharacters) {
    const fs::path folder = testDataDir() / "long names";
    fs::create_directory(folder);
    // 251 bytes; with the extension one more than there may be.
    std::string stem = "x";
    for (int i = 0; i < 125; ++i)
        stem += "ä";
    const cv::Mat picture = gradient({8, 8}, CV_8UC3);
    // One character less, as ä takes two bytes in UTF-8. Cutting the single surplus byte would
    // leave half a character; this way the name has 249 + 5 = 254 bytes.
    const std::string shorter = stem.substr(0, stem.size() - 2);
    EXPECT_EQ(save_image(picture, folder / (stem + ".tiff"), 95, 8), folder / (shorter + ".tiff"));
    // The number needs two bytes more, 249 + 2 + 5 = 256, so another character has to go.
    EXPECT_EQ(save_image(picture, folder / (stem + ".tiff"), 95, 8),
              folder / (shorter.substr(0, shorter.size() - 2) + "_1.tiff"));
    // A shorter extension makes exactly 255 bytes, which still fits uncut.
    EXPECT_EQ(save_image(picture, folder / (stem + ".jpg"), 95, 8), folder / (stem + ".jpg"));
}
