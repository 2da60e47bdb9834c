/*
 * Supplies seeded random numbers, periodic noise, soft edges, soft lines and pixel output for the
 * pictures. A Random is passed by reference and moves on with each draw, so adding, dropping or
 * swapping draws changes whatever follows in the same picture. path turns a start and a Fibre into
 * points; the caller gives these a width and brightness as a Line, and stroke draws that into a
 * CV_32F mask.
 */
#include "Drawing.h"

#include "app/Hash.h"

#include <algorithm>
#include <numbers>

Random::Random(std::string_view name)
    : m_state(fnv1a64(name)) {}

// SplitMix64: unlike the standard distributions, the same everywhere.
double Random::in(double low, double high) {
    std::uint64_t bits = m_state += 0x9E3779B97F4A7C15;
    bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
    bits ^= bits >> 31;
    // The top 53 bits just fit a double, so the fraction stays below 1 and below(4) gives 0 to 3.
    return low + (high - low) * double(bits >> 11) * 0x1p-53;
}

Ring::Ring(Random& random, int cells) {
    for (int i = 0; i < cells; ++i)
        m_cells.push_back(random.in(-1, 1));
}

double Ring::at(double turn) const {
    const int count = int(m_cells.size());
    const double position = turn * count;
    const int cell = int(std::floor(position));
    const double f = position - cell;
    // Wraps both ways; the second % is needed because C++ keeps the sign. With 5 cells, turn 0.95
    // is position 4.75, between cells 4 and 0. The ring needs at least one cell.
    const auto value = [&](int offset) { return m_cells[((cell + offset) % count + count) % count]; };
    const double a = value(-1), b = value(0), c = value(1), d = value(2);
    return b + 0.5 * f * (c - a + f * (2 * a - 5 * b + 4 * c - d + f * (3 * (b - c) + d - a))); // Catmull-Rom
}

double clamp1(double value) {
    return std::clamp(value, 0.0, 1.0);
}

double smoothStep(double value) {
    const double x = clamp1(value);
    return x * x * (3 - 2 * x);
}

double cover(double distance, double sigma) {
    return 0.5 + 0.5 * std::erf(distance / (sigma * std::numbers::sqrt2));
}

// Shrinks the box by the radius, measures, then grows it again. With radius 0.2 the sharp corner
// (0, 0) lies 0.083 outside.
double roundBox(double qx, double qy, double radius) {
    qx += radius;
    qy += radius;
    return std::min(std::max(qx, qy), 0.0) + std::hypot(std::max(qx, 0.0), std::max(qy, 0.0)) - radius;
}

namespace {

void strokePart(cv::Mat& picture, const Node& a, const Node& b) {
    const double reach = std::max(a.width, b.width) / 2 + std::max(a.soft, b.soft);
    const Point along = b.point - a.point;
    const int left = int(std::max(0.0, std::min(a.point.x, b.point.x) - reach));
    const int right = int(std::min(picture.cols - 1.0, std::max(a.point.x, b.point.x) + reach));
    const int top = int(std::max(0.0, std::min(a.point.y, b.point.y) - reach));
    const int bottom = int(std::min(picture.rows - 1.0, std::max(a.point.y, b.point.y) + reach));
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x) {
            const Point from = Point(x + 0.5, y + 0.5) - a.point;
            // The floor of 1e-9 turns two nodes at one place into a dot instead of dividing by
            // zero.
            const double t = clamp1(from.dot(along) / std::max(along.dot(along), 1e-9));
            const Point away = from - along * t;
            const auto mix = [t](double start, double end) { return start + (end - start) * t; };
            const double inside = mix(a.width, b.width) / 2 - std::hypot(away.x, away.y);
            const double light = smoothStep(inside / mix(a.soft, b.soft) + 0.5) * mix(a.value, b.value);
            float& pixel = picture.at<float>(y, x);
            // Segments overlap at their shared node; the maximum keeps the joint from getting
            // brighter.
            pixel = std::max(pixel, float(light));
        }
}

} // namespace

void stroke(cv::Mat& picture, const Line& line) {
    for (std::size_t i = 1; i < line.size(); ++i)
        strokePart(picture, line[i - 1], line[i]);
}

void strokeRound(cv::Mat& picture, const Line& line) {
    // What leaves at the bottom comes in again at the top through the copy one height up, and the
    // other way round.
    for (const int offset : {-picture.rows, 0, picture.rows}) {
        Line moved = line;
        for (Node& node : moved)
            node.point.y += offset;
        stroke(picture, moved);
    }
}

std::vector<Point> path(Random& random, Point start, const Fibre& fibre) {
    const Ring curvature(random, 3 + random.below(4));
    std::vector<Point> points{start};
    double angle = fibre.angle;
    for (int i = 1; i < fibre.points; ++i) {
        const double t = double(i) / fibre.points;
        // Dividing by the count keeps the whole turn nearly independent of the number of points;
        // `curl` adds up to about a third of its value.
        angle += (fibre.bend * curvature.at(t) + fibre.curl * t * t) / fibre.points;
        const double step = fibre.length / (fibre.points - 1);
        points.push_back(points.back() + Point(std::cos(angle), std::sin(angle)) * step);
    }
    return points;
}

void put(cv::Mat& picture, int y, int x, cv::Vec3d rgb, double alpha) {
    const auto byte = [](double value) { return uchar(clamp1(value) * 255 + 0.5); };
    picture.at<cv::Vec4b>(y, x) = {byte(rgb[2]), byte(rgb[1]), byte(rgb[0]), byte(alpha)};
}
