/*
 * Converts small pictures with known values between raw samples, OpenCV's BGR, the RGBA floats of
 * the pipeline and QImage. The values of the channels differ, so a swapped order shows, and they
 * include halves and values out of range to pin down rounding and clamping.
 */
#include "imageio/PixelConversions.h"

#include "support/Pictures.h"

#include <gmock/gmock.h>

TEST(PixelConversions, RawSamplesBecomeBgr) {
    // Two pixels in RGB order, which must come out as BGR. An unsupported depth such as 12 bits
    // gives an empty picture and no exception.
    const uint16_t samples[] = {1, 2, 3, 40000, 50000, 60000};
    EXPECT_EQ(difference(rawDataToMat(samples, 2, 1, 3, 16),
                         (cv::Mat_<cv::Vec3w>(1, 2) << cv::Vec3w(3, 2, 1), cv::Vec3w(60000, 50000, 40000))),
              0);
    const uchar grey[] = {7, 9};
    EXPECT_EQ(difference(rawDataToMat(grey, 1, 2, 1, 8),
                         (cv::Mat_<cv::Vec3b>(2, 1) << cv::Vec3b(7, 7, 7), cv::Vec3b(9, 9, 9))),
              0);
    EXPECT_TRUE(rawDataToMat(samples, 2, 1, 3, 12).empty());
}

TEST(PixelConversions, PipelineLayoutAndBack) {
    cv::Mat floats;
    // Red 32768 moves to the front as 32768 / 65535 and blue 65535 to third place as 1. Alpha is
    // added, and is checked again on its own because it must be exactly 1.
    mat_to_rgba_float(floats, cv::Mat(2, 2, CV_16UC3, {65535, 0, 32768}));
    EXPECT_LT(difference(floats, cv::Mat(2, 2, CV_32FC4, {32768 / 65535.0, 0, 1, 1})), 1e-7);
    EXPECT_EQ(floats.at<cv::Vec4f>(0, 0)[3], 1);
    mat_to_rgba_float(floats, cv::Mat(2, 2, CV_8UC3, {255, 128, 0}));
    EXPECT_LT(difference(floats, cv::Mat(2, 2, CV_32FC4, {0, 128 / 255.0, 1, 1})), 1e-7);
    EXPECT_EQ(floats.at<cv::Vec4f>(0, 0)[3], 1);

    cv::Mat bytes;
    // 1.2 and -0.1 are clamped to 1 and 0 before scaling. 0.5 * 255 = 127.5 is rounded to 128, and
    // 0.5 * 65535 to 32768. Alpha is dropped.
    rgba_float_to_bgr8(bytes, cv::Mat(2, 2, CV_32FC4, {1.2, 0.5, -0.1, 1}));
    EXPECT_EQ(difference(bytes, cv::Mat(2, 2, CV_8UC3, {0, 128, 255})), 0);
    rgba_float_to_bgr16(bytes, cv::Mat(2, 2, CV_32FC4, {1.2, 0.5, -0.1, 1}));
    EXPECT_EQ(difference(bytes, cv::Mat(2, 2, CV_16UC3, {0, 32768, 65535})), 0);
}

TEST(PixelConversions, WidgetsGetTrueColours) {
    struct Case {
        int type;
        cv::Scalar color;
        QRgb shown;
    };
    // Floats with four channels are read as RGBA, while bytes with four are BGRA. 257 of 65535
    // becomes 1 of 255, and 0.2 becomes 51. The float picture is shown opaque despite its alpha of
    // 0.5.
    const Case cases[] = {{CV_8UC1, {100}, qRgb(100, 100, 100)},
                          {CV_8UC3, {1, 2, 3}, qRgb(3, 2, 1)},
                          {CV_16UC3, {65535, 257, 0}, qRgb(0, 1, 255)},
                          {CV_8UC4, {1, 2, 3, 4}, qRgba(3, 2, 1, 4)},
                          {CV_32FC4, {1, 0.2, 0, 0.5}, qRgb(255, 51, 0)}};
    for (const Case& expected : cases) {
        // A part of a larger picture: its rows have gaps.
        cv::Mat picture(9, 9, expected.type, cv::Scalar::all(0));
        // The part is 5 x 4 inside rows of 9. A conversion that took the rows as joined would read
        // the black surroundings, which the last pixel at (4, 3) reveals.
        cv::Mat part = picture({3, 2, 5, 4});
        part = expected.color;
        const QImage image = mat_to_qimage(part);
        ASSERT_EQ(image.size(), QSize(5, 4)) << expected.type;
        EXPECT_EQ(image.pixel(0, 0), expected.shown) << expected.type;
        EXPECT_EQ(image.pixel(4, 3), expected.shown) << expected.type;
    }
    EXPECT_TRUE(mat_to_qimage(cv::Mat(2, 2, CV_32FC1, 0.0)).isNull());
}
