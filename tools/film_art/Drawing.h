#pragma once

#include <cmath>
#include <cstdint>
#include <opencv2/core.hpp>
#include <string_view>
#include <vector>

// What all film pictures are drawn with. Lengths are in pixels unless said otherwise.

using Point = cv::Point2d;

/// Seeded by the picture's name, so that a picture comes out the same whichever thread draws it, and when.
class Random {
public:
    explicit Random(std::string_view name);

    double in(double low, double high);
    double fraction() { return in(0, 1); }
    double angle() { return in(0, 2 * CV_PI); }
    int below(int count) { return int(fraction() * count); }

private:
    std::uint64_t m_state;
};

/// Smooth noise in -1..1 on a circle.
class Ring {
public:
    Ring(Random& random, int cells);
    double at(double turn) const; ///< 0..1 goes round once

private:
    std::vector<double> m_cells;
};

double clamp1(double value);
double smoothStep(double value);

/// 0 far below a soft edge at 0, 1 far above it.
double cover(double distance, double sigma);

/// Signed distance to a box with round corners from `q`, the distances beyond its straight sides.
double roundBox(double qx, double qy, double radius);

/// A point of a soft line.
struct Node {
    Point point;
    double width;
    double value;
    double soft; ///< how wide the edge is
};
using Line = std::vector<Node>;

/// Draws into a picture of floats, where the brighter of line and picture stays.
void stroke(cv::Mat& picture, const Line& line);

/// The same for a picture that repeats vertically.
void strokeRound(cv::Mat& picture, const Line& line);

/// How a fibre lies: its curvature is smooth noise of strength `bend`, and a turn of `curl` that grows to the
/// end.
struct Fibre {
    double angle;
    double length;
    int points;
    double bend;
    double curl = 0;
};
std::vector<Point> path(Random& random, Point start, const Fibre& fibre);

/// Writes a pixel of an 8-bit BGRA picture. Colour counts even under alpha 0: the GPU blurs and resamples the
/// channels one by one.
void put(cv::Mat& picture, int y, int x, cv::Vec3d rgb, double alpha);
