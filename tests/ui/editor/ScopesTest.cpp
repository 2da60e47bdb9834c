/*
 * Draws scopes of a single flat colour and finds the rows and columns where each channel lights
 * up. A flat picture gives one level line per channel, so its place can be worked out by hand.
 */
#include "ui/editor/Scopes.h"

#include <gmock/gmock.h>

namespace {
using Rows = std::pair<int, int>;

/// Between which rows the channel is brighter than the background, in the given columns.
Rows linesOf(const QImage& scope, int (*channel)(QRgb), int firstColumn, int lastColumn) {
    // Stays at -1 for both rows when nothing is brighter than the background of 28.
    Rows rows(-1, -1);
    for (int y = 0; y < scope.height(); ++y)
        for (int x = firstColumn; x <= lastColumn; ++x)
            if (channel(scope.pixel(x, y)) > 28)
                rows = {rows.first < 0 ? y : rows.first, y};
    return rows;
}
} // namespace

TEST(Scopes, DrawTheLevelsOfEachChannel) {
    // Red is 51 / 255 = 0.2, so its line lies near (1 - 0.2) * 511 = 409, within rows 407 to 410.
    const cv::Mat flat(256, 256, CV_32FC4, cv::Scalar(51 / 255.0, 102 / 255.0, 153 / 255.0, 1));
    const QImage waveform = drawWaveform(flat, false);
    ASSERT_EQ(waveform.size(), QSize(512, 512));
    EXPECT_EQ(linesOf(waveform, qRed, 0, 511), Rows(407, 410));
    EXPECT_EQ(linesOf(waveform, qGreen, 0, 511), Rows(305, 308));
    EXPECT_EQ(linesOf(waveform, qBlue, 0, 511), Rows(203, 206));
    EXPECT_EQ(linesOf(waveform, qRed, 511, 511), Rows(407, 410)) << "the line ends early";
    EXPECT_EQ(qRed(waveform.pixel(100, 407)), 223);
    EXPECT_THAT(qRed(waveform.pixel(100, 408)), testing::AnyOf(227, 228));
    EXPECT_EQ(waveform.pixel(100, 0), qRgb(28, 28, 28));

    // The parade gives each channel its own third of the 512 columns.
    const QImage parade = drawWaveform(flat, true);
    EXPECT_EQ(linesOf(parade, qRed, 0, 169), Rows(407, 410));
    EXPECT_EQ(linesOf(parade, qRed, 170, 511), Rows(-1, -1));
    EXPECT_EQ(linesOf(parade, qGreen, 170, 339), Rows(305, 308));
    EXPECT_EQ(linesOf(parade, qBlue, 340, 511), Rows(203, 206));
    EXPECT_EQ(linesOf(parade, qBlue, 0, 339), Rows(-1, -1));
    EXPECT_TRUE(drawWaveform({}, false).isNull());
}
