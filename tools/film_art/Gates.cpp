/*
 * Draws two kinds of picture: the gate frame with its film base and marks, and the strip of holes.
 * drawGate builds separate layers for window, lint, marks, print and base, adds marks and print to
 * the base colour, and takes alpha from window and lint. drawPerforations first fills a map of
 * distances to the hole edges, then draws fibres and paints both as a positive or a negative. One
 * Random, seeded by the name, runs through these steps, so their order is part of the result.
 */
#include "Drawing.h"
#include "Pictures.h"

#include <opencv2/imgproc.hpp>

// Film gates and perforations are drawn in millimetres: edge blur and dirt have their real size, so that
// small gauges come out softer and dirtier by themselves.

using orvitone::art::Film;
using orvitone::art::Gate;

namespace {

/// Text that the maker of the film exposed on its edge.
struct EdgePrint {
    double capHeight;
    // From the film's edge to the middle of the letters, in millimetres.
    double fromEdge;
    // A null first text leaves that side without print; where the first is set, the second must be
    // too.
    const char* text[2][2]; ///< at the left and at the right
};

// One kind of film, with lengths in millimetres. Changing pixelsPerMm rescales the details, but
// the size of the picture itself comes from the Gate.
struct Stock {
    double pixelsPerMm;
    int perforations; ///< in one frame
    double holeLeft;
    double holeWidth;
    double holeHeight;
    double holeRadius;
    // With 0.5 and four holes the centres lie at 1/8, 3/8, 5/8 and 7/8 of the frame. With 0 a hole
    // sits on the frame line, half at the top of the picture and half at the bottom.
    double phase; ///< of the first hole's centre, in distances between holes
    bool barrelShaped;
    double cornerRadius[3]; ///< of the gate, by shape
    EdgePrint print;
};

// In the order of Film.
constexpr Stock stocks[] = {
    {350, 1, 0.51, 0.914, 1.143, 0.13, 0.5, false, {0.16, 0.05, 0.42}, {}},
    {176, 1, 0.90, 1.829, 1.270, 0.25, 0.0, false, {0.20, 0.05, 0.70}, {0.36, 1.2, {{"SAFETY", "16"}, {}}}},
    {80,
     4,
     2.01,
     2.794,
     1.981,
     0.51,
     0.5,
     true,
     {0.40, 0.07, 1.6},
     {0.80, 1.0, {{"SAFETY FILM", "23"}, {"47  2916", "+03"}}}},
    {44,
     5,
     2.95,
     2.794,
     1.981,
     0.51,
     0.5,
     false,
     {0.50, 0.09, 2.0},
     {1.0, 1.5, {{"SAFETY FILM", "65"}, {"58  1304", "+11"}}}},
};

// The enum value is the row number, so a new film needs its row at the same place in the table.
const Stock& stockOf(const Gate& gate) {
    return stocks[int(gate.film)];
}

/// How clean a gate shape is.
struct Finish {
    // Sigma of the soft edge, in millimetres.
    double blur;
    // Millimetres by which the slowest noise moves the edge; roughEdge adds finer noise to it.
    double roughness;
    int lint;
    double lintLength[2];
};
// One row for each shape with a camera gate. The number of rows also serves drawGate as the shape
// without one.
constexpr Finish finishes[] = {
    {0.030, 0.012, 5, {0.03, 0.13}},
    {0.010, 0.004, 2, {0.02, 0.05}},
    {0.050, 0.014, 7, {0.03, 0.13}},
};

/// The opening of the gate with its rough edges.
class Window {
public:
    // Turns the gate's pixels into millimetres, then draws the small errors of this one window:
    // its shift, its turn, its edges and its corners.
    Window(const Gate& gate, int shape, Random& random)
        : m_scale(stockOf(gate).pixelsPerMm)
        , m_pitch(gate.height / m_scale)
        , m_blur(finishes[shape].blur)
        , m_centre((gate.left + gate.right) / m_scale / 2, (gate.top + gate.bottom) / m_scale / 2)
        , m_half((gate.right - gate.left) / m_scale / 2, (gate.bottom - gate.top) / m_scale / 2) {
        m_offset.x = random.in(-0.02, 0.02);
        m_offset.y = random.in(-0.015, 0.015);
        m_rotation = random.in(-0.0012, 0.0012);
        // The left and right edges get one value for each row, the top and bottom edges one for
        // each column, so that alphaOfFrame can index them by pixel.
        const int lengths[] = {gate.height, gate.height, gate.width, gate.width};
        for (int side = 0; side < 4; ++side)
            m_edges[side] = roughEdge(random, lengths[side], finishes[shape].roughness);
        for (double& corner : m_corners)
            corner = stockOf(gate).cornerRadius[shape] * random.in(0.8, 1.25);
    }

    /// How much the gate covers a pixel.
    double alpha(int y, int x) const {
        const double own = alphaOfFrame(y, x, 0);
        // Near the frame line the neighbouring frame's window counts too: so the picture repeats without a
        // seam.
        const double toFrameLine = std::min(y / m_scale, m_pitch - (y + 1) / m_scale);
        // An open pixel stays open whatever the neighbour does, and 0.3 mm from the frame line the
        // neighbour is left out, which saves a second evaluation for most rows.
        if (own == 0 || toFrameLine >= 0.3)
            return own;
        // Multiplying lets light through where either window is open: two covers of 0.5 leave
        // 0.25. The upper half looks at the frame above, the lower half at the one below.
        return own * alphaOfFrame(y, x, y < m_pitch * m_scale / 2 ? -m_pitch : m_pitch);
    }

    /// A point of the left, right, top or bottom edge at `along` 0..1, in millimetres.
    Point edgePoint(int side, double along) const {
        // Rotation and roughness are left out here. drawLint starts 0.04 mm behind this point,
        // under the gate.
        const Point corner = m_centre - m_half;
        const Point size = m_half * 2;
        if (side < 2)
            return corner + m_offset + Point(side == 1 ? size.x : 0, along * size.y);
        return corner + m_offset + Point(along * size.x, side == 3 ? size.y : 0);
    }

private:
    // Adds noise of three sizes: three waves over the whole side, bumps of about 0.9 mm and teeth
    // of about 0.12 mm. A side of 7.5 mm gets 3, 8 and 62 cells. Since a Ring closes, the last
    // value runs on into the first, which the vertical repeat needs.
    std::vector<double> roughEdge(Random& random, int pixels, double roughness) const {
        const double length = pixels / m_scale;
        const Ring slow(random, 3);
        const Ring middle(random, std::max(4, int(length / 0.9)));
        const Ring fast(random, std::max(8, int(length / 0.12)));
        std::vector<double> edge;
        for (int i = 0; i < pixels; ++i) {
            const double t = (i + 0.5) / pixels;
            edge.push_back(roughness * (slow.at(t) + 0.6 * middle.at(t) + 0.45 * fast.at(t)));
        }
        return edge;
    }

    double alphaOfFrame(int y, int x, double frameY) const {
        const Point p = Point(x + 0.5, y + 0.5) / m_scale - m_offset - m_centre - Point(0, frameY);
        // For so small an angle the sine is the angle and the cosine is 1; at 0.0012 radians the
        // cosine is off by less than a millionth.
        const double u = p.x - m_rotation * p.y;
        const double v = p.y + m_rotation * p.x;
        // How far the pixel lies beyond the nearer of two opposite sides, negative inside the
        // window. A positive edge value therefore pushes the gate into the picture.
        const double beyondX = std::max(-u - m_half.x + m_edges[0][y], u - m_half.x + m_edges[1][y]);
        const double beyondY = std::max(-v - m_half.y + m_edges[2][x], v - m_half.y + m_edges[3][x]);
        // Corners are numbered top left, bottom left, top right, bottom right.
        const double distance = roundBox(beyondX, beyondY, m_corners[(u > 0) * 2 + (v > 0)]);
        // Eight sigmas inside, the cover is too small for 8 bits. The exact 0 also lets alpha()
        // skip the neighbouring frame.
        if (distance < -8 * m_blur)
            return 0;
        if (distance > 0.7)
            return 1;
        // Some light creeps under the edge and falls to 1/e every 0.07 mm. Right at the edge alpha
        // is 0.5 * 0.74 = 0.37; beyond 0.7 mm the rest is about 0.00001, hence the early return
        // above.
        const double lightUnderTheGate = 0.26 * std::exp(-std::max(distance, 0.0) / 0.07);
        return cover(distance, m_blur) * (1 - lightUnderTheGate);
    }

    // Pixels per millimetre. Members are initialised in the order of declaration and the ones
    // below divide by this, so it has to come first.
    double m_scale;
    // Height of one frame in millimetres, after which the windows repeat.
    double m_pitch;
    double m_blur;
    Point m_centre;
    Point m_half;
    Point m_offset;
    double m_rotation;
    // By side as in edgePoint, then by pixel, in millimetres.
    std::vector<double> m_edges[4];
    double m_corners[4];
};

/// Lint on the gate's edge, standing into the picture.
cv::Mat drawLint(const Gate& gate, int shape, const Window& window, Random& random) {
    const double scale = stockOf(gate).pixelsPerMm;
    const Finish& finish = finishes[shape];
    // At least 1.2 pixels, so that thin lint stays smooth on coarse scales: at 44 pixels per mm a
    // blur of 0.010 would give only 0.53.
    const double soft = std::max(1.2, finish.blur * scale * 1.2);
    // In the side order of edgePoint. y grows downwards, so the top edge points to +y.
    const Point inwards[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    cv::Mat lint = cv::Mat::zeros(gate.height, gate.width, CV_32F);
    for (int i = 0; i < finish.lint; ++i) {
        const int side = random.below(4);
        const double along = random.in(0.06, 0.94);
        // The extra 0.04 mm is the part hidden under the gate, so lintLength is roughly what
        // shows.
        const double length = 0.04 + random.in(finish.lintLength[0], finish.lintLength[1]);
        const Point start = window.edgePoint(side, along) - inwards[side] * 0.04;
        const double width = random.in(0.012, 0.03) * scale;
        const double bend = random.in(-2.4, 2.4);
        const double angle = std::atan2(inwards[side].y, inwards[side].x) + random.in(-0.9, 0.9);
        Line line;
        // line.size() is the number of nodes so far, which tapers the lint from full width to 0.44
        // at the ninth point.
        for (const Point& point : path(random, start * scale, {angle, length * scale, 9, bend}))
            line.push_back({point, width * (1 - 0.07 * double(line.size())), 0.9, soft});
        stroke(lint, line);
    }
    return lint;
}

/// Scuffs along the film, most of them where the sprockets run, and dust on the film base.
cv::Mat drawMarks(const Gate& gate, Random& random) {
    const Stock& stock = stockOf(gate);
    const double scale = stock.pixelsPerMm;
    const double filmWidth = gate.width / scale;
    // In pixels, growing with the root of the film's width: a film four times as wide gets marks
    // twice as large in millimetres.
    const double size = 0.17 * std::sqrt(filmWidth) * scale; // marks shrink less than the film does
    cv::Mat marks = cv::Mat::zeros(gate.height, gate.width, CV_32F);
    for (int i = 0; i < 34; ++i) {
        const bool inTrack = random.fraction() < 0.7;
        // Track marks reach 15 per cent of a hole's width past either side of the holes; the
        // others lie between the film's edge and the window.
        double x = inTrack ? stock.holeLeft + random.in(-0.15, 1.15) * stock.holeWidth
                           : random.in(0.02, gate.left / scale);
        // Mirrors about half of the marks to the right, but track marks only where holes run there
        // too. The draw stands first in the condition so that it happens for each mark and the
        // later numbers don't depend on the film.
        if (random.below(2) && (gate.perforatedRight || !inTrack))
            x = filmWidth - x;
        x *= scale;
        const double y = random.fraction() * gate.height;
        const double length = random.in(0.02, 0.30) * gate.height;
        const double value = random.in(0.06, 0.34);
        const double drift = random.in(-0.02, 0.02) * size;
        const double width = random.in(0.010, 0.026) * size;
        // Value 0 at both ends makes the scuff fade in and out. It may cross the frame line, hence
        // strokeRound.
        strokeRound(marks, {{{x, y}, width, 0, 1.5},
                            {{x + drift, y + length / 2}, width, value, 1.5},
                            {{x + 1.4 * drift, y + length}, width, 0, 1.5}});
    }
    for (int i = 0; i < 46; ++i) {
        const double y = random.fraction() * gate.height;
        const double x = random.fraction() * gate.width;
        const double width = random.in(0.012, 0.045) * size;
        const double value = random.in(0.1, 0.7);
        const double angle = random.angle();
        // A length near 0 gives a round speck, 1.6 widths a short crumb.
        const double length = width * random.in(0, 1.6);
        const Point end = Point(x, y) + Point(std::cos(angle), std::sin(angle)) * length;
        stroke(marks, {{{x, y}, width, value, 1.6}, {end, width * 0.7, value, 1.6}});
    }
    return marks;
}

/// The two texts of one edge, running along the film. They were exposed by light, so they glow a little.
cv::Mat drawPrintStrip(const char* const (&texts)[2], double capHeight, int length, double brightness) {
    constexpr int font = cv::FONT_HERSHEY_SIMPLEX;
    // Capitals of this font are 21 pixels high at size 1, so 63 pixels need size 3.
    const double size = capHeight / 21;
    const int thickness = std::max(1, int(capHeight * 0.13 + 0.5));
    // Twice the letters' height with the baseline at 1.5 leaves half a height above and below for
    // the glow.
    cv::Mat strip = cv::Mat::zeros(int(capHeight * 2), length, CV_8U);
    for (int i = 0; i < 2; ++i) {
        int baseline;
        const int width = cv::getTextSize(texts[i], font, size, thickness, &baseline).width;
        // Centres the texts at a quarter and three quarters of the length.
        const cv::Point origin(int((i + 0.5) * length / 2 - width / 2.0), int(capHeight * 1.5));
        cv::putText(strip, texts[i], origin, font, size, 255, thickness, cv::LINE_AA);
    }
    // Goes to floats only now, because putText smooths its lines only in 8-bit pictures.
    strip.convertTo(strip, CV_32F, brightness / 255);
    cv::Mat core;
    cv::Mat glow;
    cv::GaussianBlur(strip, core, {}, capHeight * 0.035);
    cv::GaussianBlur(strip, glow, {}, capHeight * 0.12);
    // Subtracting 0.02 cuts off the faint tail of the glow, and the maximum keeps the rest from
    // going negative.
    return cv::max(0.85 * core + 0.22 * glow - 0.02, 0);
}

cv::Mat drawEdgePrint(const Gate& gate, Random& random) {
    const Stock& stock = stockOf(gate);
    const double capHeight = stock.print.capHeight * stock.pixelsPerMm;
    const double fromEdge = stock.print.fromEdge * stock.pixelsPerMm;
    cv::Mat print = cv::Mat::zeros(gate.height, gate.width, CV_32F);
    for (int side = 0; side < 2; ++side) {
        if (!stock.print.text[side][0])
            continue;
        cv::Mat strip = drawPrintStrip(stock.print.text[side], capHeight, gate.height, random.in(0.75, 1));
        // The left print reads upwards, the right one downwards. From here on the strip's columns
        // run across the film.
        cv::rotate(strip, strip, side ? cv::ROTATE_90_CLOCKWISE : cv::ROTATE_90_COUNTERCLOCKWISE);
        const double centre = side ? gate.width - fromEdge : fromEdge;
        // Keeps the strip within the picture: at the left it is moved in, at the right it is cut.
        const int x = std::max(0, int(centre - strip.cols / 2.0));
        const int width = std::min(strip.cols, gate.width - x);
        strip.colRange(0, width).copyTo(print.colRange(x, x + width));
    }
    return print;
}

/// The film base: streaks along the film only, so that the picture stays small. Light enters at its edges.
std::vector<cv::Vec3d> filmBase(const Gate& gate, Random& random) {
    const double width = gate.width / stockOf(gate).pixelsPerMm;
    // Cells of 0.30 and 0.06 mm, so a wider film gets more streaks, not broader ones. A film 16 mm
    // wide has 53 and 266 cells. Each ring needs at least one cell.
    const Ring slow(random, 7);
    const Ring middle(random, int(width / 0.30));
    const Ring fast(random, int(width / 0.06));
    std::vector<cv::Vec3d> base;
    for (int x = 0; x < gate.width; ++x) {
        const double t = (x + 0.5) / gate.width;
        const double grey = 0.175 * (1 + 0.10 * slow.at(t) + 0.06 * middle.at(t) + 0.05 * fast.at(t));
        // Falls to 1/e with every hundredth of the film's width from the nearer edge.
        const double fog = std::exp(-std::min(t, 1 - t) / 0.010);
        base.push_back(cv::Vec3d(1.03, 1, 0.96) * grey + cv::Vec3d(0.15, 0.06, 0.02) * fog);
    }
    return base;
}

/// Without a camera gate only the soft line remains where two frames meet.
cv::Mat drawFrameLine(const Gate& gate) {
    cv::Mat picture(gate.height, gate.width, CV_8UC4);
    for (int y = 0; y < gate.height; ++y) {
        const double t = (y + 0.5) / gate.height;
        // Alpha is 0.5 at 0.4 per cent of the height from the frame line and about 0.97 on it. Top
        // and bottom each hold half of the line and join when the picture repeats.
        const double alpha = 1 - cover(std::min(t, 1 - t) - 0.004, 0.0022);
        for (int x = 0; x < gate.width; ++x)
            put(picture, y, x, {0.02, 0.02, 0.02}, alpha);
    }
    return picture;
}

// The irregularities of one hole. Members are initialised as declared and braces run from left to
// right, so the order of the random draws is fixed.
struct Hole {
    Hole(Random& random)
        : offset{random.in(-0.006, 0.006), random.in(-0.006, 0.006)}
        , slow(random, 9)
        , fast(random, 41)
        , rim(random, 6) {}

    // Misplacement of the centre in millimetres.
    Point offset;
    Ring slow;
    Ring fast;
    // Changes the brightness of the cut edge, not its shape.
    Ring rim;
};

/// A strip of film with its holes.
struct Strip {
    double scale;
    double fineness;  ///< edges are finer on the small gauges
    cv::Mat distance; ///< to the nearest hole's edge in millimetres, negative inside
    // Noise for the brightness of the cut edge, taken from the nearest hole. Only the negative
    // uses it.
    cv::Mat rim;
    cv::Mat fibres;

    /// Towards the picture everything fades: the strip's last column is repeated over the whole frame.
    double fade(int x) const { return clamp1((distance.cols / scale - (x + 0.5) / scale - 0.06) / 0.15); }
};

void cutHoles(Strip& strip, const Stock& stock, bool barrelShaped, Random& random) {
    const int height = strip.distance.rows;
    const double pitch = height / strip.scale / stock.perforations;
    const Point half(stock.holeWidth / 2, stock.holeHeight / 2);
    std::vector<Hole> holes;
    for (int i = 0; i < stock.perforations; ++i)
        holes.emplace_back(random);
    // One hole more at either end, taken from the same list by wrapping, so that a hole on the
    // frame line has matching halves. With one hole and phase 0, hole 0 fills the upper half of
    // the rows and hole 1, the same Hole again, the lower half.
    for (int i = -1; i <= stock.perforations; ++i) {
        const Hole& hole = holes[(i + stock.perforations) % stock.perforations];
        const Point centre = Point(stock.holeLeft + half.x, (i + stock.phase) * pitch) + hole.offset;
        // Each hole owns the rows up to half a pitch from its centre, so a pixel measures to its
        // nearest hole.
        const int top = int(std::max(0.0, ((i + stock.phase) - 0.5) * pitch * strip.scale));
        const double bottom = std::min<double>(height, ((i + stock.phase) + 0.5) * pitch * strip.scale);
        for (int y = top; y < bottom; ++y)
            for (int x = 0; x < strip.distance.cols; ++x) {
                const Point p = Point(x + 0.5, y + 0.5) / strip.scale - centre;
                // Maps the angle to 0..1. The jump from 1 to 0 at the hole's left side doesn't
                // show, because a Ring closes there.
                const double turn = std::atan2(p.y, p.x) / (2 * CV_PI) + 0.5;
                // The barrel is a circle as wide as the hole, cut flat 0.927 mm above and below
                // the centre.
                const double clean =
                    barrelShaped ? std::max(std::hypot(p.x, p.y) - half.x, std::abs(p.y) - 0.927)
                                 : roundBox(std::abs(p.x) - half.x, std::abs(p.y) - half.y, stock.holeRadius);
                const double rough = 0.010 * hole.slow.at(turn) + 0.005 * hole.fast.at(turn);
                strip.distance.at<float>(y, x) = float(clean + strip.fineness * rough);
                strip.rim.at<float>(y, x) = float(hole.rim.at(turn));
            }
    }
}

/// Fibres and burrs that stand into a hole.
void drawFibres(Strip& strip, const Stock& stock, Random& random) {
    const double pitch = strip.distance.rows / strip.scale / stock.perforations;
    const Point half(stock.holeWidth / 2, stock.holeHeight / 2);
    // Up to two fibres, or at most one where a frame has a single hole.
    for (int i = random.below(stock.perforations > 1 ? 3 : 2); i > 0; --i) {
        const double direction = random.angle();
        const Point centre(stock.holeLeft + half.x, (random.below(stock.perforations) + stock.phase) * pitch);
        const double size = stock.holeHeight * strip.scale;
        const double width = random.in(0.010, 0.028) * size;
        const double bend = random.in(-1.5, 1.5);
        const double length = random.in(0.10, 0.34) * size;
        const double angle = direction + CV_PI + random.in(-0.8, 0.8);
        // On an ellipse through the middles of the hole's sides, 2 per cent further out. Adding pi
        // to the direction above turns the fibre back into the hole.
        const Point start = centre + Point(std::cos(direction) * half.x, std::sin(direction) * half.y) * 1.02;
        Line line;
        for (const Point& point : path(random, start * strip.scale, {angle, length, 9, bend}))
            line.push_back({point, width * (1 - 0.06 * double(line.size())), 1, 2});
        strokeRound(strip.fibres, line);
    }
}

/// Clear holes: white light that spills on to the film.
void paintPositive(const Strip& strip, cv::Mat& picture) {
    const double fine = strip.fineness;
    for (int y = 0; y < picture.rows; ++y)
        for (int x = 0; x < picture.cols; ++x) {
            const double distance = strip.distance.at<float>(y, x);
            const double outside = std::max(distance, 0.0);
            // A tight glow and a wide, weak one. At the edge they give 0.38, less than the 0.5 of
            // the hole itself, so the glow takes over only further out.
            const double glow =
                0.30 * std::exp(-outside / (0.10 * fine)) + 0.08 * std::exp(-outside / (0.35 * fine));
            const double light = std::max(1 - cover(distance, 0.014 * fine), glow);
            const double alpha = light * strip.fade(x) * (1 - 0.9 * strip.fibres.at<float>(y, x));
            // White in the hole, turning to full orange 0.12 mm outside it on a film of fineness
            // 1.
            const double warm = clamp1(outside / (0.12 * fine));
            // Alpha under 0.004, at most one 8-bit step, becomes 0, which leaves the rest of the
            // strip fully clear.
            put(picture, y, x, {1, 1 - 0.20 * warm, 1 - 0.40 * warm}, alpha < 0.004 ? 0 : alpha);
        }
}

/// An inverted scan: black holes, whose cut edge bends the light away and shows bright.
void paintNegative(const Strip& strip, cv::Mat& picture, double lamp) {
    const double fine = strip.fineness;
    // Slopes are taken over 0.05 mm, which is 17 pixels at 350 per mm and 2 at 44, so that the
    // fine roughness doesn't make the light flicker.
    const int step = std::max(1, int(0.05 * strip.scale));
    // Rows wrap as the film repeats; columns stop at the border.
    const auto distanceAt = [&](int y, int x) {
        return strip.distance.at<float>((y + picture.rows) % picture.rows,
                                        std::clamp(x, 0, picture.cols - 1));
    };
    const auto cutEdge = [&](int y, int x, double distance) {
        // Outside the hole alpha has reached 0 by this distance, so stopping here leaves no
        // visible step on the film.
        if (std::abs(distance) >= 0.30 * fine)
            return 0.0;
        // The slope of the distance points away from the hole. Its cosine with the lamp's
        // direction, -1 to 1, moves the light between 0.20 and 0.62 before the rim noise.
        const double gx = distanceAt(y, x + step) - distanceAt(y, x - step);
        const double gy = distanceAt(y + step, x) - distanceAt(y - step, x);
        const double facing =
            (gx * std::cos(lamp) + gy * std::sin(lamp)) / std::max(std::hypot(gx, gy), 1e-6);
        const double light = 0.20 + 0.42 * (0.5 + 0.5 * facing) + 0.16 * strip.rim.at<float>(y, x);
        // Full on the film side and falling off into the hole: at -0.006 mm and fineness 1 it is
        // down to 0.37. The alpha below hides the film side.
        const double core =
            distance > 0.020 * fine ? 1 : std::exp(-std::pow((distance - 0.020 * fine) / (0.026 * fine), 2));
        return clamp1(light * (core + 0.30 * std::exp(-std::abs(distance - 0.01 * fine) / (0.075 * fine))));
    };
    for (int y = 0; y < picture.rows; ++y)
        for (int x = 0; x < picture.cols; ++x) {
            const double distance = strip.distance.at<float>(y, x);
            // The cover reaches 0.075 mm past the hole at fineness 1, so that the bright cut edge
            // lies on opaque ground.
            const double alpha = (1 - cover(distance - 0.075 * fine, 0.022 * fine)) * strip.fade(x);
            const double light = cutEdge(y, x, distance) + 0.35 * strip.fibres.at<float>(y, x);
            put(picture, y, x, cv::Vec3d::all(0.004) + cv::Vec3d(1, 0.90, 0.74) * light,
                alpha < 0.004 ? 0 : alpha);
        }
}

} // namespace

cv::Mat drawGate(const Gate& gate, int shape, const std::string& name) {
    // The shape after the last finish has no camera gate. Its picture has nothing random, so the
    // name isn't used.
    if (shape == int(std::size(finishes)))
        return drawFrameLine(gate);
    Random random(name);
    const Window window(gate, shape, random);
    const cv::Mat lint = drawLint(gate, shape, window, random);
    const cv::Mat marks = drawMarks(gate, random);
    const cv::Mat print = drawEdgePrint(gate, random);
    const std::vector<cv::Vec3d> base = filmBase(gate, random);

    cv::Mat picture(gate.height, gate.width, CV_8UC4);
    for (int y = 0; y < gate.height; ++y)
        for (int x = 0; x < gate.width; ++x) {
            const cv::Vec3d colour = base[x] + cv::Vec3d(1, 0.96, 0.90) * marks.at<float>(y, x) +
                                     cv::Vec3d(0.80, 0.50, 0.17) * print.at<float>(y, x);
            // Colour is written under the open window too. The maximum makes lint opaque where the
            // window is clear and leaves the gate as it was.
            put(picture, y, x, colour, std::max<double>(window.alpha(y, x), lint.at<float>(y, x)));
        }
    return picture;
}

cv::Mat drawPerforations(const Gate& gate, bool positive, const std::string& name) {
    const Stock& stock = stockOf(gate);
    const double scale = stock.pixelsPerMm;
    // Room for the hole and a margin of 0.28 holeLeft + 0.35 mm, in which the glow and the fade
    // end. At 80 pixels per mm this gives 457 columns.
    const int width = int((1.28 * stock.holeLeft + stock.holeWidth + 0.35) * scale);
    const cv::Mat empty = cv::Mat::zeros(gate.height, width, CV_32F);
    // The distance starts at 9 mm, far from any hole. The clones matter: copies of a cv::Mat share
    // their pixels, so fibres would otherwise end up in the rim. Fineness is 1 for holes 1.981 mm
    // high and about 0.55 for 1.143 mm.
    Strip strip{.scale = scale,
                .fineness = std::pow(stock.holeHeight / 1.981, stock.holeHeight > 1.2 ? 0.6 : 1.1),
                .distance = cv::Mat(gate.height, width, CV_32F, 9.0F),
                .rim = empty.clone(),
                .fibres = empty.clone()};
    Random random(name);
    // Barrel holes are cut only for negatives; the positive of the same stock gets round-cornered
    // boxes.
    cutHoles(strip, stock, stock.barrelShaped && !positive, random);
    drawFibres(strip, stock, random);

    cv::Mat picture(gate.height, width, CV_8UC4);
    if (positive)
        paintPositive(strip, picture);
    else
        paintNegative(strip, picture, random.angle());
    return picture;
}
