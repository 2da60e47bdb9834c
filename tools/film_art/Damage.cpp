/*
 * Draws the dust, scratches and hairs used as film damage, each as a single-channel 8-bit picture
 * of a bright mark on black. The shapes are painted on a float canvas from 0 to 1, where
 * overlapping marks keep the brighter value, and finish() turns that canvas into the result. All
 * chance comes from one Random built from the picture's name and passed through the helpers. The
 * order of the draws is therefore part of the result: adding or moving one changes what the later
 * ones yield.
 */
#include "Drawing.h"
#include "Pictures.h"

#include <opencv2/imgproc.hpp>

// The kernels read these pictures at 0.03 to 0.7 of their size without interpolation, and their brightness
// acts squared. Hence the wide soft edges, thick lines and bright cores: thin crisp lines would break into
// dots.

namespace {

struct Span {
    double low;
    double high;
};

double in(Random& random, Span span) {
    return random.in(span.low, span.high);
}

/// Uneven brightness, and a border that stays empty.
cv::Mat finish(const cv::Mat& drawn, Random& random, double mottle, int cells) {
    cv::Mat noise(cells, cells, CV_32F);
    // The Mat_ header shares its pixels with noise because both are float, so this fills noise
    // itself. A mottle of 0.08 gives factors from 0.92 to 1; 0 leaves the brightness as drawn.
    for (float& cell : cv::Mat_<float>(noise))
        cell = float(1 - mottle * random.fraction());
    cv::resize(noise, noise, drawn.size(), 0, 0, cv::INTER_CUBIC);
    cv::Mat picture = drawn.mul(noise);
    // Removes faint tails, below about 5 of 255, so that the area around the mark is really empty.
    picture.setTo(0, picture < 0.02);
    cv::rectangle(picture, {0, 0}, {picture.cols - 1, picture.rows - 1}, 0, 3);
    picture.convertTo(picture, CV_8U, 255);
    return picture;
}

// A rough, soft-edged blob. The radius is measured along angle, in radians; across it the shape is
// narrower by the factor stretch. soft is the width of the edge in pixels.
struct Grain {
    Point centre;
    double radius;
    double stretch;
    double angle;
    double value;
    double soft;
};

void drawGrain(cv::Mat& picture, Random& random, const Grain& grain) {
    const Ring slow(random, 5);
    const Ring middle(random, 11);
    const Ring fast(random, 23);
    // Limits the work to a box around the grain. The roughness weights add up to 0.58, so twice
    // the radius leaves room if each Ring stays within -1 to 1. The loops clip the box to the
    // picture.
    const double reach = 2 * grain.radius + grain.soft;
    const double bottom = std::min<double>(picture.rows, grain.centre.y + reach);
    const double right = std::min<double>(picture.cols, grain.centre.x + reach);
    for (int y = int(std::max(0.0, grain.centre.y - reach)); y < bottom; ++y)
        for (int x = int(std::max(0.0, grain.centre.x - reach)); x < right; ++x) {
            const Point p = Point(x + 0.5, y + 0.5) - grain.centre;
            const double u = p.x * std::cos(grain.angle) + p.y * std::sin(grain.angle);
            const double v = (p.y * std::cos(grain.angle) - p.x * std::sin(grain.angle)) * grain.stretch;
            // Maps the direction from the centre to 0 to 1, so the outline closes after one turn.
            const double turn = std::atan2(v, u) / (2 * CV_PI) + 0.5;
            const double rough = 0.34 * slow.at(turn) + 0.18 * middle.at(turn) + 0.06 * fast.at(turn);
            // Roughly the distance to the outline, positive inside. Scaling v exaggerates
            // distances across the grain, which would sharpen the long sides; the root makes up
            // for part of that, for example 1.5 at a stretch of 2.25.
            const double inside = (grain.radius * (1 + rough) - std::hypot(u, v)) /
                                  (grain.stretch < 1.3 ? 1 : std::sqrt(grain.stretch));
            float& pixel = picture.at<float>(y, x);
            // The outline itself lies in the middle of the ramp, which extends half of soft to
            // either side.
            pixel = std::max(pixel, float(smoothStep(inside / grain.soft + 0.5) * grain.value));
        }
}

/// Centres the path in a square picture, and shrinks it if it is too large.
std::vector<Point> fitted(std::vector<Point> points, double size, double margin) {
    Point low = points[0];
    Point high = points[0];
    for (const Point& p : points) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    const double extent = std::max({high.x - low.x, high.y - low.y, 1.0});
    const double scale = std::min(1.0, (size - 2 * margin) / extent);
    for (Point& p : points)
        p = (p - (low + high) * 0.5) * scale + Point(size / 2, size / 2);
    return points;
}

Point towards(double angle, double distance) {
    return Point(std::cos(angle), std::sin(angle)) * distance;
}

// Ranges in pixels for one group of dust; picture is the side of the square.
struct DustSize {
    int picture;
    double soft;
    Span grain;
    Span fibreLength;
    Span fibreWidth;
    Span crumb;
};
constexpr DustSize dustSizes[] = {
    {160, 5, {9, 17}, {50, 95}, {8, 10}, {5, 9}},
    {288, 7, {18, 34}, {110, 180}, {9, 13}, {6, 14}},
    {480, 9, {36, 62}, {220, 340}, {11, 16}, {7, 24}},
};

void drawSpeck(cv::Mat& picture, Random& random, const DustSize& size, bool withCrumbs) {
    const Point centre(size.picture / 2.0, size.picture / 2.0);
    const double radius = in(random, size.grain);
    const double value = random.in(0.93, 1);
    const double angle = random.in(0, CV_PI);
    const double stretch = random.in(1, 2.6);
    drawGrain(picture, random, {centre, radius, stretch, angle, value, size.soft});
    // The count is drawn once, and only if crumbs are wanted. It can be zero.
    for (int i = withCrumbs ? random.below(4) : 0; i > 0; --i) {
        const double direction = random.angle();
        const double distance = radius * random.in(1.5, 2.4);
        const double crumbValue = random.in(0.75, 1);
        const double crumbStretch = random.in(1, 1.6);
        // The added 3 pixels keep crumbs of small specks from getting too fine: a radius of 9
        // gives 4.1 to 5.7.
        const double crumbRadius = radius * random.in(0.12, 0.3) + 3;
        drawGrain(picture, random,
                  {centre + towards(direction, distance), crumbRadius, crumbStretch, direction, crumbValue,
                   size.soft});
    }
}

void drawShortFibre(cv::Mat& picture, Random& random, const DustSize& size) {
    const double length = in(random, size.fibreLength);
    const double width = in(random, size.fibreWidth);
    const double value = random.in(0.9, 1);
    const double curl = random.in(-4, 4);
    const double angle = random.angle();
    Line line;
    for (const Point& point :
         fitted(path(random, {}, {angle, length, 22, 5, curl}), size.picture, size.picture * 0.14)) {
        // line.size() is the index of the point about to be added. 10.5 is the middle of the 22
        // points, 0 to 21, so both ends get 65% of the width and the middle nearly all; the two
        // numbers belong together.
        const double thinning = 0.35 * std::abs(double(line.size()) / 10.5 - 1);
        line.push_back({point, width * (1 - thinning), value, size.soft});
    }
    stroke(picture, line);
}

void drawSprinkle(cv::Mat& picture, Random& random, const DustSize& size) {
    const Point centre(size.picture / 2.0, size.picture / 2.0);
    for (int i = 3 + random.below(5); i > 0; --i) {
        const double direction = random.angle();
        // An exponent of 0.5 would spread the grains evenly over the disc; 0.7 crowds them towards
        // the middle.
        const double distance = size.picture * 0.36 * std::pow(random.fraction(), 0.7);
        const double value = random.in(0.85, 1);
        const double angle = random.in(0, CV_PI);
        const double stretch = random.in(1, 2);
        const double radius = in(random, size.crumb);
        drawGrain(picture, random,
                  {centre + towards(direction, distance), radius, stretch, angle, value, size.soft});
    }
}

// points is the number of points along the path. Lengths above 1 do not fit straight and rely on
// bends and on fitted().
struct HairSize {
    int picture;
    int points;
    Span length; ///< in picture sizes
    Span bend;
};
constexpr HairSize hairSizes[] = {
    {448, 60, {0.75, 1.1}, {2.5, 6}},
    {704, 100, {1, 1.6}, {4, 9}},
    {960, 170, {1.5, 2.6}, {7, 14}},
};

struct ScratchSize {
    int width;
    int height;
    int lines;
    Span lineWidth;
};
constexpr ScratchSize scratchSizes[] = {
    {96, 2400, 1, {20, 28}},
    {128, 2800, 2, {16, 28}},
    {192, 2800, 4, {14, 30}},
};

/// A line down the film that drifts, skips and fades.
void drawScratch(cv::Mat& picture, Random& random, double x0, double width, Span extent) {
    // Built in this order from the shared Random, so reordering the names changes the scratches.
    const Ring drift(random, 3), sway(random, 9), slow(random, 6), fast(random, 60), skip(random, 11),
        thickness(random, 5), grooves(random, 24);
    for (int y = 0; y < picture.rows; ++y) {
        const double t = (y + 0.5) / picture.rows;
        // Fades in over 5% of the picture height and out over 14%.
        const double end = clamp1((t - extent.low) / 0.05) * clamp1((extent.high - t) / 0.14);
        if (end <= 0)
            continue;
        const double centre = x0 + picture.cols * (0.10 * drift.at(t) + 0.025 * sway.at(t));
        const double half = width * (0.75 + 0.25 * thickness.at(t)) * (0.4 + 0.6 * end) / 2;
        // Where skip falls below -0.80 the scratch breaks off; from there to -0.62 it returns to
        // full brightness. The last factor reaches 1 once end is 0.625.
        const double value = clamp1((0.90 + 0.16 * slow.at(t) + 0.10 * fast.at(t)) *
                                    clamp1((skip.at(t) + 0.80) / 0.18) * std::min(1.0, 1.6 * end));
        for (int x = 0; x < picture.cols; ++x) {
            const double across = x + 0.5 - centre;
            const double inside = smoothStep((half - std::abs(across)) / (0.55 * width) + 0.5);
            // Measured from the drifting centre, so the grooves follow the line.
            const double groove = 1 - 0.22 * clamp1(grooves.at(across / 74.4));
            float& pixel = picture.at<float>(y, x);
            pixel = std::max(pixel, float(inside * groove * value));
        }
    }
}

} // namespace

// group selects a row of dustSizes and must be 0 to 2. The remainder of index picks the shape: 0 a
// speck, 1 a speck with crumbs, 2 a fibre, 3 a sprinkle.
cv::Mat drawDust(int group, int index, const std::string& name) {
    Random random(name);
    const DustSize& size = dustSizes[group];
    cv::Mat picture = cv::Mat::zeros(size.picture, size.picture, CV_32F);
    if (index % 4 < 2)
        drawSpeck(picture, random, size, index % 4 == 1);
    else if (index % 4 == 2)
        drawShortFibre(picture, random, size);
    else
        drawSprinkle(picture, random, size);
    return finish(picture, random, 0.08, 12);
}

cv::Mat drawScratches(int group, const std::string& name) {
    Random random(name);
    const ScratchSize& size = scratchSizes[group];
    cv::Mat picture = cv::Mat::zeros(size.height, size.width, CV_32F);
    const int lines = size.lines + (group ? random.below(2) : 0);
    for (int i = 0; i < lines; ++i) {
        // Group 0 has a single line in the middle and draws no number for it.
        const double x = size.width * (0.5 + (group ? random.in(-0.30, 0.30) : 0));
        const double width = in(random, size.lineWidth);
        // The first line runs nearly the full height. For the others the two ends may come out
        // reversed, such as 0.55 and 0.45, hence the sorting below.
        const double start = i ? random.in(0.02, 0.6) : random.in(0.02, 0.10);
        const double end = i ? random.in(0.4, 0.98) : random.in(0.88, 0.98);
        drawScratch(picture, random, x, width, {std::min(start, end), std::max(start, end)});
    }
    return finish(picture, random, 0, 2);
}

cv::Mat drawHair(int group, int index, const std::string& name) {
    Random random(name);
    // The names bind by position and must follow the order of the fields in HairSize.
    const auto& [size, count, lengths, bends] = hairSizes[group];
    const double length = size * in(random, lengths);
    const double bend = in(random, bends);
    const double width = random.in(8.5, 12.5);
    const double curl = index % 2 ? random.in(-5, 5) : 0;
    const double angle = random.angle();
    const auto points = fitted(path(random, {}, {angle, length, count, bend, curl}), size, size * 0.10);
    const Ring focus(random, 4), brightness(random, 7), fine(random, count / 2);
    Line line;
    for (int i = 0; i < count; ++i) {
        // Stays below 1: the last of 60 points has 59/60. The hair thins towards that end to a
        // little over half its width.
        const double t = double(i) / count;
        // Only the positive half of focus blurs, so parts of the hair stay sharp. Full blur widens
        // the edge from 5 to 11 and dims the core by 0.10.
        const double blur = std::max(0.0, focus.at(t));
        const double light = brightness.at(t);
        line.push_back({.point = points[i],
                        .width = width * (1 - 0.45 * t * t * t) * (1 + 0.08 * light + 0.13 * fine.at(t)),
                        .value = 0.95 + 0.05 * light - 0.10 * blur,
                        .soft = 5 + 6 * blur});
    }
    cv::Mat picture = cv::Mat::zeros(size, size, CV_32F);
    stroke(picture, line);
    return finish(picture, random, 0.10, size / 14);
}
