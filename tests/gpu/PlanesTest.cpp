/*
 * Tests work on a stack of float planes that share one device buffer. The helper changed() packs
 * the planes into a plain buffer, lets a small kernel spread them into the padded layout, runs the
 * work under test, and gathers them again with a second kernel. The results are compared with
 * makePlane(), which computes the expected plane on the host. Planes that the work should leave
 * alone are compared too, so writing outside the chosen range shows.
 */
#include "gpu/Planes.h"

#include "support/Gpu.h"

#include <random>

using namespace orvitone;

// Found by name, as in the sources that a plug-in exports. The third axis of the launches is the plane.
extern "C" {
// A constant at namespace scope is local to its file unless it is declared extern, and then no
// lookup by name could find it. In the planes a row is padded to a multiple of 16 floats, so 75
// pixels take (75 + 15) / 16 * 16 = 80, while the values lie without gaps. Plane z begins at row z
// * height in both.
extern const char test_planes_cl[] = R"(
    int pixel(int2 size) {
        return (get_global_id(2) * size.y + get_global_id(1)) * ((size.x + 15) / 16 * 16) + get_global_id(0);
    }
    int value(int2 size) { return (get_global_id(2) * size.y + get_global_id(1)) * size.x + get_global_id(0); }
    kernel void write_planes(global float* planes, int2 size, const global float* values) {
        planes[pixel(size)] = values[value(size)];
    }
    kernel void read_planes(const global float* planes, int2 size, global float* values) {
        values[value(size)] = planes[pixel(size)];
    })";
// The length leaves out the zero that ends the literal.
extern const std::uint32_t test_planes_cl_len = sizeof test_planes_cl - 1;
}

namespace {
// 75 is not a multiple of 16, so rows in the planes are longer than the picture is wide, and a
// mix-up of the two strides shows. Different sides reveal swapped axes.
constexpr int width = 75, height = 52;
using Plane = std::vector<float>;

/// What is left of the planes after some work on them.
template <class Work>
std::vector<Plane> changed(const std::vector<Plane>& before, Work work) {
    Planes planes(testQueue(), width, height, static_cast<int>(before.size()));
    Plane all;
    for (const Plane& plane : before)
        all.insert(all.end(), plane.begin(), plane.end());
    // One buffer serves both ways: write_planes reads it, and read_planes later overwrites it with
    // the result.
    const auto values = MemoryHolder::Make(testQueue(), all.data(), all.size() * sizeof(float));
    const auto run = [&](const char* kernel) {
        Function(testQueue(), kernel, false, "test/planes.cl")
            .execute({{width, height, before.size()}, {1, 1}, 1},
                     [&](CommandEncoder& encoder) { encoder.add(planes, values); });
    };
    run("write_planes");
    work(planes);
    run("read_planes");
    EXPECT_FALSE(values->get_contents(all));
    std::vector<Plane> after;
    // The step of 75 * 52 = 3900 floats meets the end exactly only if each plane given has that
    // size, as those of makePlane() do.
    for (auto plane = all.begin(); plane != all.end(); plane += width * height)
        after.emplace_back(plane, plane + width * height);
    return after;
}

// Rows follow each other from the top, the order that value() in the kernels expects.
Plane makePlane(const std::function<float(int x, int y)>& value) {
    Plane plane;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            plane.push_back(value(x, y));
    return plane;
}
// Coordinates outside the plane take the nearest border pixel, so the blur below can read past the
// edges.
float at(const Plane& plane, int x, int y) {
    return plane[static_cast<std::size_t>(std::clamp(y, 0, height - 1) * width +
                                          std::clamp(x, 0, width - 1))];
}

// The slow but plain Gaussian to compare with: rows first, then columns, cut off at three
// deviations. A deviation of 1.5 reaches ceil(4.5) = 5 pixels to each side. Dividing by the sum of
// the weights keeps flat areas as they are. The deviation must not be 0, which would give 0 / 0.
Plane blurred(const Plane& plane, float deviation) {
    const int reach = static_cast<int>(std::ceil(3 * deviation));
    const auto along = [&](const Plane& source, int dx, int dy) {
        return makePlane([&](int x, int y) {
            float sum = 0, weights = 0;
            for (int i = -reach; i <= reach; ++i) {
                const float distance = static_cast<float>(i) / deviation;
                const float weight = std::exp(-0.5f * distance * distance);
                sum += weight * at(source, x + i * dx, y + i * dy);
                weights += weight;
            }
            return sum / weights;
        });
    };
    return along(along(plane, 1, 0), 0, 1);
}
} // namespace

TEST(Planes, BlurEachPlaneByItsOwnDeviation) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> noise(0, 1);
    const Plane grain = makePlane([&](int, int) { return noise(random); });
    // A wide blur keeps the border as a narrow one leaves it.
    const Plane patch = makePlane(
        [&](int x, int y) { return std::abs(x - 40) < 20 && std::abs(y - 25) < 15 ? noise(random) : 0; });
    // The deviations belong to planes 1, 2 and 3 in turn. Plane 2 has a deviation of 0 and keeps
    // its grain, and planes 0 and 4 lie outside the range and must match exactly.
    const auto after = changed({grain, grain, grain, patch, grain}, [](Planes& planes) {
        planes.blur(1, std::array{1.5f, 0.0f, 20.0f});
    });
    EXPECT_EQ(after[0], grain);
    EXPECT_THAT(after[2], areNear(grain));
    EXPECT_THAT(after[3], areNear(blurred(patch, 20), 0.002f));
    EXPECT_EQ(after[4], grain);

    const auto narrow = changed({grain}, [](Planes& planes) { planes.blur(0, std::array{1.5f}); });
    EXPECT_THAT(narrow[0], areNear(blurred(grain, 1.5f), 0.002f));
}

// The negative background shows that the largest value is taken from the neighbours alone and not
// from 0 upwards. With a reach of 2 the dot becomes a 5 x 5 square, and the -1 of the last column
// spreads to columns 72 and 73.
TEST(Planes, GrowWhatIsBright) {
    const Plane dots = makePlane([](int x, int y) {
        return x == 20 && y == 10 ? 1 : x == width - 1 ? -1 : -2;
    });
    const auto after = changed({dots, dots}, [](Planes& planes) { planes.grow(1, 1, 2); });
    EXPECT_EQ(after[0], dots);
    EXPECT_EQ(after[1], makePlane([](int x, int y) {
                  return std::abs(x - 20) <= 2 && std::abs(y - 10) <= 2 ? 1 : x >= width - 3 ? -1 : -2;
              }));
}

// Planes 1 to 3 receive the edges between columns, the edges between rows and the corners. They
// held the picture before, so the zeros at (20, 10), where it is 1, also show that they are
// overwritten.
TEST(Planes, ShowEdges) {
    const Plane corner = makePlane([](int x, int y) { return x < 40 && y < 30; });
    const auto edges =
        changed({corner, corner, corner, corner}, [](Planes& planes) { planes.find_edges(1, 0, 3, 1); });
    const auto edgesAt = [&](int x, int y) {
        return std::array{at(edges[1], x, y), at(edges[2], x, y), at(edges[3], x, y)};
    };
    EXPECT_EQ(edgesAt(40, 10), (std::array{1.0f, 0.0f, 0.0f}));
    EXPECT_EQ(edgesAt(10, 30), (std::array{0.0f, 1.0f, 0.0f}));
    EXPECT_EQ(edgesAt(40, 30), (std::array{1.0f, 1.0f, 1.0f}));
    EXPECT_EQ(edgesAt(20, 10), (std::array{0.0f, 0.0f, 0.0f}));
}

TEST(Planes, FindTheEdgesOfTheSmallestLights) {
    // Compared by whole pixels, many lights would keep their colour fringes.
    const Plane dot = makePlane([](int x, int y) { return x == 10 && y == 10; });
    const auto edges = changed({dot, dot, dot, dot}, [](Planes& planes) { planes.find_edges(1, 0, 3, 1); });
    // The edge has to reach four pixels along its axis and one pixel beside the row of the dot.
    // The next check is the same with the axes swapped.
    EXPECT_GT(at(edges[1], 14, 11), 0.5f);
    EXPECT_GT(at(edges[2], 11, 14), 0.5f);
}
