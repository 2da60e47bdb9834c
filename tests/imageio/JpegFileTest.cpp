/*
 * Encodes gradients with encodeJpeg, decodes them with decodeJpeg and takes OpenCV's decoder as
 * the independent judge. Further tests turn pictures by their Exif orientation and cut, overwrite
 * or extend files to see when decodeJpeg reports damage. Others forge files whose decoding would
 * cost too much, for which an empty picture is expected. Damage and refusal are thus different
 * results: a damaged file still yields a picture of full size.
 */
#include "imageio/JpegFile.h"

#include "support/Pictures.h"
#include "support/TestData.h"

#include <gtest/gtest.h>
#include <opencv2/imgcodecs.hpp>

namespace {
// The bytes are copied into the QByteArray, as the vector ends with this function.
QByteArray encoded(const cv::Mat& picture, int quality) {
    const std::vector<uchar> file = encodeJpeg(picture, quality, nullptr);
    return {reinterpret_cast<const char*>(file.data()), static_cast<qsizetype>(file.size())};
}

// The Mat is a mere view of the file's bytes as one row, so nothing is copied; the const_cast is
// needed because its constructor takes a non-const pointer. IMREAD_COLOR also applies the Exif
// orientation, which the test of upright pictures relies on.
cv::Mat decodedByOthers(const QByteArray& file) {
    return cv::imdecode(cv::Mat(1, static_cast<int>(file.size()), CV_8U, const_cast<char*>(file.data())),
                        cv::IMREAD_COLOR);
}
} // namespace

TEST(JpegFile, StripsMakeOneFileForAllReaders) {
    // The sizes include an odd height, a picture of a few blocks and one that is very wide but
    // low, so the last strip is not always a full one.
    for (const cv::Size size : {cv::Size(900, 701), cv::Size(30, 20), cv::Size(9000, 40)})
        for (const int quality : {89, 90}) {
            const cv::Mat picture = gradient(size, CV_8UC3);
            const QByteArray file = encoded(picture, quality);
            // Loss against the original is allowed up to 16, but two decoders of the same file
            // must agree exactly.
            EXPECT_LE(difference(decodedByOthers(file), picture), 16) << size << quality;
            EXPECT_EQ(difference(decodeJpeg(file, 1), decodedByOthers(file)), 0);
        }
}

TEST(JpegFile, HighQualityKeepsColorsSharp) {
    // Red and blue columns, each one pixel wide, are the hardest case for colour stored at half
    // width: two neighbours would share one sample and blend. Quality 95 must keep them apart,
    // while 80 is expected to miss by at least 80.
    cv::Mat stripes(64, 64, CV_8UC3, {0, 0, 200});
    for (int x = 0; x < stripes.cols; x += 2)
        stripes.col(x) = cv::Scalar(200, 0, 0);
    EXPECT_LE(difference(decodeJpeg(encoded(stripes, 95), 1), stripes), 20);
    EXPECT_GE(difference(decodeJpeg(encoded(stripes, 80), 1), stripes), 80);
}

TEST(JpegFile, PicturesComeUpright) {
    for (uint16_t orientation = 1; orientation <= 8; ++orientation) {
        // The sides differ, so a turn that forgets to swap width and height is noticed by the size
        // alone.
        const std::string path = writePicture("turned.jpg", gradient({40, 24}, CV_8UC3));
        ImageMetadata metadata;
        metadata.exif["Exif.Image.Orientation"] = orientation;
        ASSERT_TRUE(putMetadata(path, metadata));
        QByteArray file = QByteArray::fromStdString(readFile(path));
        EXPECT_EQ(difference(decodeJpeg(file, 1), decodedByOthers(file)), 0) << orientation;
        const cv::Mat upright = decodeJpeg(file, 1);
        // Another block of the same kind may come first, such as XMP.
        file.insert(2, QByteArray("\xFF\xE1\0\x08http:/", 10));
        // The inserted block sits right after the two-byte start mark. Its length of 8 counts the
        // two length bytes and the six letters; the size 10 is given because the text contains a
        // zero. The orientation must still be found in the block behind it.
        EXPECT_EQ(difference(decodeJpeg(file, 1), upright), 0) << orientation;
    }
}

TEST(JpegFile, TellsWhenAPartIsMissing) {
    const QByteArray whole = encoded(gradient({640, 480}, CV_8UC3), 95);
    QByteArray overwritten = whole;
    overwritten.replace(whole.size() / 2, 2000, QByteArray(2000, '\0'));
    // Of another picture: so much of it is more pixels than were there.
    const qsizetype end = whole.size() - 2;
    // Both are filled right before the end mark. A piece of real scan data decodes to surplus
    // pixels and counts as damage, whereas zeros in the same place count as padding.
    QByteArray withForeignBlock = whole, filledUp = whole;
    withForeignBlock.insert(end, whole.sliced(end - 512, 512));
    filledUp.insert(end, QByteArray(512, '\0'));
    const QByteArray text = QByteArray("left by a phone ").repeated(32);
    const std::pair<QByteArray, bool> cases[] = {
        {whole, false},
        {whole.chopped(2), false}, // only its end mark is missing
        {whole + "more", false},
        {filledUp, false},
        {QByteArray(whole).insert(whole.indexOf("\xFF\xDB"), text), false}, // in the header
        {QByteArray(whole).insert(end, text.first(200)), false},
        {whole.chopped(2) + text, false}, // trailers in place of the end mark
        {whole.chopped(2) + text + "\xFF\x42" + text, false},
        {withForeignBlock, true},
        {whole.first(whole.size() / 2), true},
        {overwritten, true}};
    for (const auto& [file, isMissing] : cases) {
        // Starts with the wrong answer, so decodeJpeg has to set the flag in both cases to pass.
        bool isDamaged = !isMissing;
        EXPECT_EQ(decodeJpeg(file, 1, &isDamaged).size(), cv::Size(640, 480));
        EXPECT_EQ(isDamaged, isMissing) << file.size();
    }
}

TEST(JpegFile, FilesThatWouldTakeAllMemoryOrTimeAreRefused) {
    std::vector<uchar> bytes;
    // Progressive, because such a file consists of several scans, of which the last can be
    // repeated below.
    cv::imencode(".jpg", gradient({64, 48}, CV_8UC3), bytes, {cv::IMWRITE_JPEG_PROGRESSIVE, 1});
    const QByteArray whole(reinterpret_cast<const char*>(bytes.data()), static_cast<qsizetype>(bytes.size()));
    ASSERT_EQ(decodeJpeg(whole, 1).size(), cv::Size(64, 48));

    QByteArray huge = whole;
    // The marker, the length and the precision take 2 + 2 + 1 = 5 bytes; then height and width
    // follow with two bytes each. 0xFFDC is 65500, so the header claims more than four billion
    // pixels.
    huge.replace(whole.indexOf("\xFF\xC2") + 5, 4, "\xFF\xDC\xFF\xDC");
    EXPECT_TRUE(decodeJpeg(huge, 8).empty());

    // One refining scan without the end mark. Each of the 1000 copies is short, yet makes a
    // decoder go over the whole picture again, so the time grows far faster than the file.
    const QByteArray lastScan = whole.sliced(whole.lastIndexOf("\xFF\xDA")).chopped(2);
    QByteArray endless = whole.chopped(2);
    for (int i = 0; i < 1000; ++i)
        endless += lastScan;
    EXPECT_TRUE(decodeJpeg(endless, 1).empty());
}
