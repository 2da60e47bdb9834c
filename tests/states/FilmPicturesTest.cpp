/*
 * Decodes the pictures that the gate and patch repositories and the legend lookup hand out, and
 * checks their sizes and where they are transparent. The expect functions hold the rules for one
 * kind of picture each, on top of shared decoding and alpha helpers. The picture test first
 * collects every check as a closure and then runs them in parallel, so a closure must only read
 * what it shares with others. The gate tests look gates and shapes up by id and work out scales by
 * hand.
 */
#include "states/Repositories.h"

#include <functional>
#include <gmock/gmock.h>
#include <opencv2/core/utility.hpp>
#include <opencv2/imgcodecs.hpp>

using namespace orvitone;

namespace {

// Reads straight from the picture's bytes. IMREAD_UNCHANGED keeps the alpha channel that the
// checks need, and bytes that cannot be decoded give an empty matrix.
cv::Mat decode(art::Picture picture) {
    return cv::imdecode(cv::_InputArray(reinterpret_cast<const uchar*>(picture.data()), int(picture.size())),
                        cv::IMREAD_UNCHANGED);
}

// Channel 3 is the alpha, so the picture must have four channels; OpenCV throws on fewer.
cv::Mat alphaOf(const cv::Mat& picture) {
    cv::Mat alpha;
    cv::extractChannel(picture, alpha, 3);
    return alpha;
}

// As no locations are asked for, minMaxLoc also takes several channels and gives the highest value
// among them.
double brightest(const cv::Mat& picture) {
    double highest = 0;
    cv::minMaxLoc(picture, nullptr, &highest);
    return highest;
}

void expectGate(const OverscanBundleDefinition& gate, const cv::Mat& picture) {
    // An empty matrix has another size and ends the check here, before its alpha is asked for.
    ASSERT_EQ(picture.size(), cv::Size(int(gate.image_size.width), int(gate.image_size.height)));
    // The assembly of a frame keeps the outer quarters only.
    const cv::Rect middle(picture.cols / 4, picture.rows / 4, picture.cols / 2, picture.rows / 2);
    // For 400 x 200 pixels the middle starts at (100, 50) and measures 200 x 100. A highest alpha
    // of 0 means that all of it is transparent.
    EXPECT_EQ(brightest(alphaOf(picture)(middle)), 0);
}

void expectStrip(const OverscanBundleDefinition& gate, const cv::Mat& picture) {
    ASSERT_EQ(picture.rows, int(gate.image_size.height));
    const cv::Mat alpha = alphaOf(picture);
    // The last four columns must be clear, while some other pixel must be nearly opaque; an
    // entirely transparent strip would pass the first check alone.
    EXPECT_EQ(brightest(alpha.colRange(alpha.cols - 4, alpha.cols)), 0);
    EXPECT_GT(brightest(alpha), 250);
}

void expectPatch(const cv::Mat& picture) {
    ASSERT_FALSE(picture.empty());
    // Maxima of unsigned pixels cannot cancel each other out, so the sum is 0 only when all four
    // edges are.
    EXPECT_EQ(brightest(picture.row(0)) + brightest(picture.col(0)) +
                  brightest(picture.row(picture.rows - 1)) + brightest(picture.col(picture.cols - 1)),
              0);
    EXPECT_GT(brightest(picture), 200);
}

} // namespace

TEST(FilmPictures, SuitTheKernels) {
    std::vector<std::function<void()>> checks;
    // The closures keep references to the gates and run after this loop, so the repository's items
    // must stay where they are until then.
    for (const auto& gate : gateRepository().items) {
        EXPECT_EQ(gate.shapes.size(), 4U);
        for (const auto& shape : gate.shapes)
            for (const art::Picture picture : shape.images)
                checks.push_back([&gate, picture] { expectGate(gate, decode(picture)); });
        for (const auto& perforations : gate.perforations)
            for (const art::Picture picture : perforations)
                checks.push_back([&gate, picture] { expectStrip(gate, decode(picture)); });
    }
    for (const auto& patch : patchRepository().items)
        for (const auto& group : patch.groups)
            for (const art::Picture picture : group)
                checks.push_back([picture] { expectPatch(decode(picture)); });
    // Both loop variables are copied into the closure, as they are gone when it runs.
    for (const int sizeClass : {0, 1, 2})
        for (const auto* part : {"gradient", "scale"})
            checks.push_back([=] {
                EXPECT_EQ(decode(art::findLegend(part, sizeClass)).size(),
                          cv::Size(art::legendWidth, art::legendHeight));
            });
    // Seven gates with 7 + 4 pictures, 47 patches and 3 x 2 legends make 130 checks. A loop that
    // found nothing would otherwise go unnoticed.
    EXPECT_EQ(checks.size(), 7U * (7 + 4) + 47 + 6);
    // Asking for as many stripes as there are checks lets threads share out pictures that take
    // unequally long.
    cv::parallel_for_(
        {0, int(checks.size())},
        [&](const cv::Range& range) {
            for (int i = range.start; i < range.end; ++i)
                checks[i]();
        },
        double(checks.size()));
}

TEST(GateRepository, FindsGatesAndTheirShapes) {
    ASSERT_EQ(gateRepository().items.size(), 7U);
    EXPECT_EQ(gateRepository().find("film_gates_none"), nullptr);
    const states::Overscan overscan;
    const auto* gate = gateRepository().find(overscan.id);
    ASSERT_TRUE(gate);
    EXPECT_EQ(gate->caption, "Super 35mm 1.37:1");
    ASSERT_TRUE(gate->find_shape("film_gate_neat_Sharp"));
    EXPECT_EQ(gate->find_shape("film_gate_neat_Sharp")->caption, "Neat Sharp");
    // An id must match as a whole; the beginning of one finds nothing.
    EXPECT_EQ(gate->find_shape("film_gate_neat"), nullptr);
}

TEST(GateRepository, FramesPictures) {
    const OverscanBundleDefinition& gate = *gateRepository().find("film_gates_academy_super_35mm_137");
    states::Overscan overscan;
    // The window is centred, so only its size counts: 1992 x 1454 pixels.
    const Extent picture{1992, 1992};
    // The width already fits at 1992 / 1992 = 1, so the height decides: 1992 / 1454 is about 1.37.
    // The scale setting leads from 1 at 0 to this value at 100.
    const float fit = 1992.0F / 1454;
    EXPECT_FLOAT_EQ(gate.fit_scale(picture, picture), fit);
    EXPECT_FLOAT_EQ(gate.gate_scale(overscan, picture, picture), 1);
    overscan.scale.value = 100;
    EXPECT_FLOAT_EQ(gate.gate_scale(overscan, picture, picture), fit);

    overscan.scale.value = 0;
    const Extent fitted = gate.fitted_size(overscan, {1399, 900});
    EXPECT_EQ(fitted.width, 1399);
    EXPECT_EQ(fitted.height, 760);
}
