/*
 * Counts pictures of one colour and compares the bins that aren't empty. Every picture has 16 *
 * 100 = 1600 pixels, so a bin holds 1600 unless its pixels were cleared. The options add another
 * luma, a colour conversion before the count, and a clearing of the ends after it.
 */
#include "gpu/HistogramImage.h"

#include "support/Gpu.h"

#include <limits>

using namespace orvitone;

namespace {
/// The bins of red, green, blue and luma that aren't empty.
using Bins = std::vector<std::map<int, float>>;
Bins count(const Pixel& color, const HistogramImage::Options& options = {}) {
    HistogramImage histogram(testQueue(), makeTexture(16, 100, [&](float, float) { return color; }), options);
    histogram.process();
    Bins bins(4);
    // Empty bins are left out, which keeps the expected maps short.
    for (int row = 0; row < 4; ++row)
        for (int i = 0; const float value : histogram.get_histogram().get_row(row)) {
            if (value != 0)
                bins[row][i] = value;
            ++i;
        }
    return bins;
}
} // namespace

TEST(HistogramImage, CountsEachLevel) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // A value is multiplied by 256 to find its bin: 0.5 goes to 128.
    EXPECT_EQ(count({0.5f, 0, 0, 1}), (Bins{{{128, 1600}}, {{0, 1600}}, {{0, 1600}}, {{39, 1600}}}));
    // A 1 would be bin 256, beyond the last, and isn't counted. Nor are 2 and NaN below, whereas
    // -1 goes to bin 0.
    EXPECT_EQ(count({1, 1, 1, 1}), (Bins{{}, {}, {}, {}}));
    EXPECT_EQ(count({-1, 2, nan, 1}), (Bins{{{0, 1600}}, {}, {}, {}}));
    HistogramImage::Options options;
    options.luma_type = ORVITONE_LUMA_TYPE_Mean;
    EXPECT_EQ(count({0, 0.3f, 0.3f, 1}, options)[3], (std::map<int, float>{{52, 1600}}));
}

TEST(HistogramImage, CountsTheColoursOfAnotherSpace) {
    HistogramImage::Options options;
    options.transform = {true, cineonPrintLogSpace(), ORVT_Inverse};
    const auto bins = count({-1, 0.5f, 0.5f, 1}, options);
    // The same -1 now lands in bin 24, since the conversion comes before the count.
    EXPECT_EQ(bins[0], (std::map<int, float>{{24, 1600}}));
    EXPECT_EQ(bins[1], (std::map<int, float>{{135, 1600}}));
}

TEST(HistogramImage, ClearsTheEnds) {
    HistogramImage::Options options;
    options.clip = true;
    // The limits are measured in bins from each end. 1.5 empties bin 0 and takes half of bin 1,
    // leaving 800; 0.25 takes a quarter of bin 255, leaving 1200.
    options.clip_low = 1.5f;
    options.clip_high = 0.25f;
    const auto bins = count({0, 1 / 256.0f, 255 / 256.0f, 1}, options);
    EXPECT_EQ(bins[0], (std::map<int, float>{}));
    EXPECT_EQ(bins[1], (std::map<int, float>{{1, 800}}));
    EXPECT_EQ(bins[2], (std::map<int, float>{{255, 1200}}));
}
