/*
 * Samples color functions on a grid of 36 levels per channel and packs the results into PNG data.
 * makeAxis turns the grid's levels into linear light, bake visits every combination of red, green
 * and blue, and the function handed to it returns the encoded color for that entry. Films and
 * prints get their color from an Emulsion, cameras from a matrix followed by a gamut step. The
 * curves used for the axes have to mirror what the consumer of the table does to a value before
 * its look-up.
 */
#include "profiles/Bake.h"

#include <algorithm>
#include <cmath>
#include <opencv2/imgcodecs.hpp>

// Each matrix row gives one output channel from red, green and blue. The rows add up to 1, for
// example 1.62 - 0.52 - 0.10, so that neutral colors stay neutral.
const std::vector<Camera> cameras = {
    {"generic:daylight:camera",
     "Generic Camera Daylight",
     false,
     {{{1.62, -0.52, -0.10}, {-0.18, 1.42, -0.24}, {0.02, -0.42, 1.40}}}},
    {"generic:tungsten:camera",
     "Generic Camera Tungsten",
     false,
     {{{1.48, -0.22, -0.26}, {-0.22, 1.52, -0.30}, {0.06, -0.72, 1.66}}}},
    {"generic:log:camera", "Generic Camera Log", true, {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}},
};

namespace {
// 6 by 6 tiles hold the 36 blue levels, so the picture is 216 by 216 pixels.
constexpr int tiles = 6;
constexpr int levels = tiles * tiles;
using Axis = std::array<double, levels>;

double srgbDecode(double y) {
    return y > 0.04045 ? std::pow((y + 0.055) / 1.055, 2.4) : y / 12.92;
}
// Negative light becomes 0.
double srgbEncode(double x) {
    return x > 0.0031308 ? 1.055 * std::pow(x, 1 / 2.4) - 0.055 : 12.92 * std::max(x, 0.0);
}
double rec709Encode(double x) {
    return x < 0.018 ? 4.5 * x : 1.099 * std::pow(x, 0.45) - 0.099;
}

/// The inverse, on 0..1, of what the film kernel does to a value it has read.
double compress(double wanted) {
    // Newton's method: the cubic can't be inverted directly, so the wanted value serves as the
    // first guess. The slope is the cubic's derivative and stays above 0.49 on 0..1, so the
    // division is harmless there.
    double v = wanted;
    for (int step = 0; step < 5; ++step) {
        const double stretched = ((-0.4416 * v + 0.9426) * v + 0.4978) * v - 0.0003523;
        const double slope = (-1.3248 * v + 1.8852) * v + 0.4978;
        v -= (stretched - wanted) / slope;
    }
    return v;
}

Axis makeAxis(double (*value)(double coordinate)) {
    Axis axis;
    for (size_t i = 0; i < levels; ++i)
        axis[i] = value((static_cast<double>(i) + 0.5) / levels);
    // Without these two lines the darkest entry would stand for 0.5 / 36, about 0.014, and black
    // would come out too light.
    axis.front() = value(0);
    axis.back() = value(1);
    return axis;
}

/// `look` gives the encoded color for the levels of red, green and blue.
template <class Look>
std::string bake(const Look& look) {
    cv::Mat_<cv::Vec3w> image(tiles * levels, tiles * levels);
    for (int b = 0; b < levels; ++b)
        for (int g = 0; g < levels; ++g)
            for (int r = 0; r < levels; ++r) {
                const Rgb color =
                    look(static_cast<size_t>(r), static_cast<size_t>(g), static_cast<size_t>(b));
                // Blue picks the tile, green the row and red the column in it. Blue 8, green 3,
                // red 5: tile row 1, tile column 2, so pixel row 39, column 77.
                cv::Vec3w& pixel = image(b / tiles * levels + g, b % tiles * levels + r);
                // OpenCV stores blue first, hence the reversed index. saturate_cast rounds and
                // holds values outside 0..1 at the ends of the 16-bit range.
                for (int i = 0; i < 3; ++i)
                    pixel[2 - i] = cv::saturate_cast<ushort>(color[static_cast<size_t>(i)] * 65535);
            }
    std::vector<uchar> png;
    cv::imencode(".png", image, png);
    return {png.begin(), png.end()};
}

Rgb encoded(Rgb color) {
    std::transform(color.begin(), color.end(), color.begin(), srgbEncode);
    return color;
}

/// Moves a color that lies outside 0..1 towards its own luminance, just as far as it must.
Rgb intoGamut(Rgb color) {
    // Clamped, so that the point to move towards lies in the gamut itself.
    const double grey = std::clamp(0.2126 * color[0] + 0.7152 * color[1] + 0.0722 * color[2], 0.0, 1.0);
    // The share of the distance from grey that may remain; the most demanding channel decides.
    // With grey 0.3 and a channel at -0.1 it is 0.3 / 0.4 = 0.75, which brings that channel to
    // exactly 0. Colors inside keep 1 and don't change.
    double kept = 1;
    for (const double x : color) {
        if (x < 0)
            kept = std::min(kept, grey / (grey - x));
        if (x > 1)
            kept = std::min(kept, (1 - grey) / (x - grey));
    }
    for (double& x : color)
        x = grey + kept * (x - grey);
    return color;
}

/// Film scanners' logarithmic code with grey card at 0.457, its brightest part rolled off.
double logDecode(double code) {
    // The light at code 95 of 1023, which is subtracted so that this code gives 0; code 685 gives
    // 1 before the roll-off.
    const double black = std::pow(10, -590.0 / 300);
    const double light = std::max(0.0, (std::pow(10, (1023 * code - 685) / 300) - black) / (1 - black));
    // The bend starts at 0.6 with the same slope and approaches 1: a light of 1 becomes about
    // 0.85.
    return light > 0.6 ? 0.6 + 0.4 * (1 - std::exp(-(light - 0.6) / 0.4)) : light;
}
} // namespace

std::string bakeFilm(const Emulsion& film) {
    // The same for all films, so it is computed once. Coordinates 0.1 to 1 are spread over 0 to 1,
    // so 0.55 stands for 0.5, and everything up to 0.1 is black.
    static const Axis light = makeAxis([](double c) {
        const double uncompressed = std::clamp((c - 0.1) / 0.9, 0.0, 1.0);
        return srgbDecode(rec709Encode(srgbDecode(uncompressed)));
    });
    // The kernel looks up below 0.1 only when its compression was switched off.
    static const Axis fade = makeAxis([](double c) { return 0.5 + 0.5 * std::min(c / 0.1, 1.0); });
    return bake([&](size_t r, size_t g, size_t b) {
        const Rgb color = encoded(film({light[r], light[g], light[b]}));
        // The cap is about what the stretch gives for 1, so compress has no need to go noticeably
        // beyond 1. fade halves the result at coordinate 0 and has no effect from 0.1 on.
        return Rgb{compress(std::min(color[0], 0.9985)) * fade[r],
                   compress(std::min(color[1], 0.9985)) * fade[g],
                   compress(std::min(color[2], 0.9985)) * fade[b]};
    });
}

std::string bakePrint(const Emulsion& medium) {
    static const Axis light = makeAxis(srgbDecode);
    return bake([&](size_t r, size_t g, size_t b) {
        return encoded(medium({light[r], light[g], light[b]}));
    });
}

std::string bakeCamera(const Camera& camera) {
    // Not static, unlike the axes above, because it depends on the camera.
    const Axis light = makeAxis(camera.logarithmic ? logDecode : srgbDecode);
    return bake([&](size_t r, size_t g, size_t b) {
        Rgb color;
        for (size_t i = 0; i < 3; ++i) {
            const Rgb& row = camera.matrix[i];
            color[i] = row[0] * light[r] + row[1] * light[g] + row[2] * light[b];
        }
        // The gamut step needs linear light, so it comes before the encoding.
        return encoded(intoGamut(color));
    });
}
