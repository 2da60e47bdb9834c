/*
 * Runs an image through the film processing and makes a histogram or a waveform picture of the
 * outcome. makeScope reduces the image, processes it and then either takes the processor's
 * histogram or calls drawWaveform. That one counts in measure how often each level occurs in each
 * part of the width, and turns the counts into brightness through sample. Counting and drawing are
 * spread over threads, which write to separate tables or rows and so need no lock.
 */
#include "ui/editor/Scopes.h"

#include "engine/OrvitoneProcessor.h"
#include "imageio/PixelConversions.h"

#include <cmath>
#include <opencv2/core/utility.hpp>
#include <opencv2/imgproc.hpp>

namespace {
/// More would slow down the picture that the user edits.
constexpr double maxPixels = 6'000'000;

// Also the number of parts that the width is split into, so the tables are square.
constexpr int levels = 256;
constexpr int side = 512;
constexpr int background = 28;

/// How often each level of a channel occurs in each 256th of the picture's width.
using Density = std::array<cv::Mat1f, 3>; ///< blue, green, red; a row for each part of the width

// Keeps the proportions: 6000 x 4000 is 24 million pixels, the factor is 0.5, and 3000 x 2000
// remain. A smaller picture is returned as it is, sharing its pixels. Very narrow ones keep at
// least one pixel a side.
cv::Mat reduced(const cv::Mat& picture) {
    const double pixels = static_cast<double>(picture.cols) * picture.rows;
    if (pixels <= maxPixels)
        return picture;
    const double factor = std::sqrt(maxPixels / pixels);
    const auto scaled = [factor](int length) { return std::max(1, static_cast<int>(length * factor)); };
    cv::Mat small;
    cv::resize(picture, small, {scaled(picture.cols), scaled(picture.rows)}, 0, 0, cv::INTER_AREA);
    return small;
}

Density emptyDensity() {
    Density density;
    for (cv::Mat1f& channel : density)
        channel = cv::Mat1f::zeros(levels, levels);
    return density;
}

void count(const cv::Mat3b& picture, const cv::Range& rows, Density& density) {
    for (int y = rows.start; y < rows.end; ++y) {
        const cv::Vec3b* const row = picture[y];
        for (int x = 0; x < picture.cols; ++x) {
            // Since x is below the width, the part stays below 256: in a picture 1024 wide, x 1023
            // gives 255. The product is taken in 64 bits so it can't overflow.
            const int part = static_cast<int>(static_cast<std::int64_t>(x) * levels / picture.cols);
            for (int channel = 0; channel < 3; ++channel)
                ++density[static_cast<std::size_t>(channel)](part, row[x][channel]);
        }
    }
}

Density measure(const cv::Mat3b& picture) {
    // Each piece of work counts for itself, so none waits for another.
    const int pieces = std::max(1, cv::getNumThreads());
    std::vector<Density> densities(static_cast<std::size_t>(pieces));
    cv::parallel_for_({0, pieces}, [&](const cv::Range& range) {
        for (int i = range.start; i < range.end; ++i) {
            // Each piece ends where the next begins, so no row is missed or counted twice: 10 rows
            // in 4 pieces are split at 0, 2, 5, 7 and 10.
            const auto rowAt = [&](int piece) {
                return static_cast<int>(static_cast<std::int64_t>(picture.rows) * piece / pieces);
            };
            Density& density = densities[static_cast<std::size_t>(i)];
            density = emptyDensity();
            count(picture, {rowAt(i), rowAt(i + 1)}, density);
        }
    });
    // Adds the other tables to the first, once all threads are done.
    for (std::size_t i = 1; i < densities.size(); ++i)
        for (std::size_t channel = 0; channel < 3; ++channel)
            densities[0][channel] += densities[i][channel];
    return densities[0];
}

/// Between the four nearest values.
float sample(const cv::Mat1f& channel, float column, float level) {
    // The first index of the table is the part of the width, the second the level.
    const int x = static_cast<int>(column);
    const int y = static_cast<int>(level);
    // At the last row or column the neighbour is the value itself, so nothing is read past the
    // table.
    const int right = std::min(x + 1, levels - 1);
    const int above = std::min(y + 1, levels - 1);
    const float fx = column - static_cast<float>(x);
    const float fy = level - static_cast<float>(y);
    return (channel(x, y) * (1 - fx) + channel(right, y) * fx) * (1 - fy) +
           (channel(x, above) * (1 - fx) + channel(right, above) * fx) * fy;
}
} // namespace

QImage drawWaveform(const cv::Mat& picture, bool parade) {
    if (picture.empty())
        return {};
    cv::Mat bytes;
    rgba_float_to_bgr8(bytes, picture);
    const Density density = measure(bytes);
    // Divides by the number of pixels in one part of the width (0.00390625 is 1/256), so the
    // brightness doesn't depend on the size of the picture.
    const float brightness =
        38.4F / (static_cast<float>(bytes.rows) * static_cast<float>(bytes.cols) * 0.00390625F);
    // Rises quickly and levels off, so rare levels show and frequent ones don't overflow: the
    // result lies between 28 and 228. A level with 1% of its part's pixels gives 1 - exp(-0.384),
    // about 0.319, and so 63 + 28 = 91.
    const auto intensity = [brightness](float value) {
        return static_cast<int>((1 - std::exp(-value * brightness)) * 200) + background;
    };

    // Blue, green and red: all across the image, or each in a third of it.
    struct Band {
        int first;
        int last;
    };
    // The list follows the channels' order of blue, green, red, so in the parade red stands on the
    // left and blue on the right.
    const std::array<Band, 3> bands = parade ? std::array<Band, 3>{{{340, 511}, {170, 339}, {0, 169}}}
                                             : std::array<Band, 3>{{{0, 511}, {0, 511}, {0, 511}}};
    cv::Mat3b scope(side, side, cv::Vec3b::all(background));
    cv::parallel_for_({0, side}, [&](const cv::Range& rows) {
        for (int y = rows.start; y < rows.end; ++y) {
            // The top row is level 255, the bottom row level 0.
            const float level = (1 - static_cast<float>(y) / (side - 1)) * (levels - 1);
            for (int channel = 0; channel < 3; ++channel) {
                const auto [first, last] = bands[static_cast<std::size_t>(channel)];
                // Spreads all 256 parts over the band, whose last column is included: a band from
                // 0 to 169 takes steps of 255 / 169, about 1.51.
                const float step = static_cast<float>(levels - 1) / static_cast<float>(last - first);
                for (int x = first; x <= last; ++x)
                    scope(y, x)[channel] =
                        static_cast<uchar>(intensity(sample(density[static_cast<std::size_t>(channel)],
                                                            static_cast<float>(x - first) * step, level)));
            }
        }
    });
    return mat_to_qimage(scope);
}

// Returns nothing if there is no picture or the processing gives none. The mode goes along with
// the result, so the receiver can tell whether it is still wanted.
std::optional<Scope> makeScope(const cv::Mat& picture, const orvitone::State& state, ScopeMode mode) {
    if (picture.empty())
        return {};
    cv::Mat floats;
    // Reduced before the conversion, so the costly steps work on no more than the allowed number
    // of pixels.
    mat_to_rgba_float(floats, reduced(picture));
    OrvitoneProcessor processor(floats);
    processor.filmProcess(state);
    if (processor.outputImage().empty())
        return {};
    Scope scope;
    scope.mode = mode;
    if (mode == ScopeMode::Histogram) {
        processor.computeHistogram();
        scope.histogram = processor.histogram();
    } else
        scope.image = drawWaveform(processor.outputImage(), mode == ScopeMode::Parade);
    return scope;
}
