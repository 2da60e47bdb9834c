/*
 * Draws the two layers of a legend at the same size and place: opaque greys, and a scale with a
 * clear opening over them. Both take their layout from Measures, so a change there moves them
 * together. Of the 16 cells the gradient fills the first 15, and the scale paints the last one
 * itself.
 */
#include "Pictures.h"

#include <opencv2/imgproc.hpp>

namespace {

const cv::Size pictureSize(orvitone::art::legendWidth, orvitone::art::legendHeight);
constexpr int colours = 16;
constexpr int cell = 184;
constexpr int left = 448;

/// Measures that grow with the type. The large one is for small views.
struct Measures {
    // Members are initialised in the order of declaration, and top needs scale and height. The
    // large strip is 70 pixels high and starts 210 above the bottom; the small one has 52 and 173.
    explicit Measures(bool large)
        : scale(large ? 1.35 : 1)
        , height(of(52))
        , top(pictureSize.height - int(64 + 57 * scale + height)) {}

    int of(double length) const { return int(length * scale); }

    double scale;
    int height; ///< of the strip
    int top;
};

// Replaces the pixels, alpha included, and doesn't blend. The area must lie within the picture.
void fill(cv::Mat& picture, cv::Rect area, const cv::Scalar& bgra) {
    picture(area).setTo(bgra);
}

/// Per cent of luminance where the colours meet.
cv::Mat drawNumbers(const Measures& m) {
    constexpr int font = cv::FONT_HERSHEY_SIMPLEX;
    const double capHeight = 30 * m.scale;
    const int thickness = int(3 * m.scale + 0.5);
    cv::Mat numbers = cv::Mat::zeros(pictureSize, CV_8U);
    for (int i = 0; i < colours; ++i) {
        // Rounded to whole per cent: 1 gives 7 and 15 gives 100.
        const std::string text = i ? std::to_string(int(i * 100 / 15.0 + 0.5)) : "0%";
        int baseline;
        const int width = cv::getTextSize(text, font, capHeight / 21, thickness, &baseline).width;
        const int y = int(m.top + m.height + 14 * m.scale + capHeight * 1.25);
        cv::putText(numbers, text, {left + i * cell - width / 2, y}, font, capHeight / 21, 255, thickness,
                    cv::LINE_AA);
    }
    return numbers;
}

} // namespace

cv::Mat drawLegendGradient(bool large) {
    const Measures m(large);
    cv::Mat picture = cv::Mat::zeros(pictureSize, CV_8UC4);
    // Greys in the middle of their bands become the colours 0 to 14.
    for (int i = 0; i < colours - 1; ++i) {
        // Band 0 gives grey 9, band 7 gives 128 and band 14 gives 247, each far from the
        // neighbouring colour.
        const double grey = std::floor((i + 0.5) / 15 * 256 + 0.5);
        fill(picture, {left + i * cell, m.top, cell, m.height}, {grey, grey, grey, 255});
    }
    return picture;
}

cv::Mat drawLegendScale(bool large) {
    const Measures m(large);
    const int margin = m.of(22);
    const int bottom = m.top + m.height;
    cv::Mat picture = cv::Mat::zeros(pictureSize, CV_8UC4);
    fill(picture,
         {left - margin - 20, m.top - margin, colours * cell + 2 * margin + 40,
          m.height + margin + int(57 * m.scale + margin * 0.6)},
         {14, 14, 14, 165});
    // Has to follow the dark panel, since it cuts the opening out of it.
    fill(picture, {left, m.top, 15 * cell, m.height}, {0, 0, 0, 0}); // the coloured strip shows through
    // Colour 15 stands for luminance 1, which no 8-bit grey reaches.
    fill(picture, {left + 15 * cell, m.top, cell, m.height}, {13, 26, 204, 255});

    const int tick = int(2 * m.scale + 0.5);
    // One tick more than there are colours, to close the strip at the right; it has no number.
    for (int i = 0; i <= colours; ++i)
        fill(picture, {left + i * cell - tick / 2, bottom, tick, m.of(9)}, {235, 235, 235, 255});

    const cv::Mat numbers = drawNumbers(m);
    for (int y = bottom; y < picture.rows; ++y)
        for (int x = 0; x < picture.cols; ++x)
            if (const double ink = numbers.at<uchar>(y, x) / 255.0; ink > 0) {
                // Blends from the panel's grey 14 and alpha 165 to 235 and 255, so half ink gives
                // 124 and 210. Smoothed letter edges thus melt into the panel.
                const uchar grey = uchar(14 + 221 * ink);
                picture.at<cv::Vec4b>(y, x) = {grey, grey, grey, uchar(165 + 90 * ink)};
            }
    return picture;
}
