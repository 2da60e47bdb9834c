/*
 * Checks how a filter passes a picture through its chain of steps. The steps are copying kernels
 * that note their source and destination in a list shared with the fixture. The tests read from
 * that list which textures were used in which order, and from the pixels that the picture arrived.
 * Since the steps don't change anything, source and destination must agree in the end.
 */
#include "gpu/Filter.h"
#include "support/Gpu.h"

using namespace orvitone;

namespace {
struct StepRun {
    TexturePointer from, to;
};

/// Copies, and notes between which textures.
struct Recorder : PassKernel {
    explicit Recorder(std::vector<StepRun>& runs)
        : PassKernel(testQueue())
        , m_runs(runs) {}
    void process() override {
        // Noted before the copy, so the list is in the order of execution. An inner chain writes
        // to the same list.
        m_runs.push_back({get_source(), get_destination()});
        PassKernel::process();
    }
    std::vector<StepRun>& m_runs;
};

struct NamedFilter : Filter {
    NamedFilter()
        : Filter(testQueue()) {
        name = "Film Filter";
    }
};

class FilterTest : public testing::Test {
protected:
    void addSteps(std::size_t count) {
        // The filter and the list share each step, which lets a test switch it off later by its
        // pointer.
        for (std::size_t i = 0; i < count; ++i)
            filter.add(steps.emplace_back(std::make_shared<Recorder>(runs)));
    }

    // Declared first and so destroyed last: the steps hold a reference to it.
    std::vector<StepRun> runs;
    std::vector<std::shared_ptr<Kernel>> steps;
    NamedFilter filter;
    TexturePointer source = makeTexture(4, 4, [](float x, float y) { return Pixel{x, y, 0, 1}; });
    TexturePointer destination = makeTexture(4, 4);
};
} // namespace

TEST_F(FilterTest, AlternatesBetweenTwoTexturesAndEndsInTheDestination) {
    addSteps(4);
    filter.process(source, destination);
    ASSERT_EQ(runs.size(), 4u);
    EXPECT_EQ(runs[0].from, source);
    for (int i = 1; i < 4; ++i)
        EXPECT_EQ(runs[i].from, runs[i - 1].to);
    // Four steps go source, ping, pong, ping, destination. Two intermediate textures suffice for
    // any length, as a step never reads the one it writes.
    EXPECT_EQ(runs[0].to, runs[2].to);
    EXPECT_NE(runs[0].to, runs[1].to);
    EXPECT_EQ(runs[3].to, destination);
    EXPECT_EQ(runs[0].to->get_desc().label, "Filter[Film Filter] ping texture");
    EXPECT_EQ(runs[1].to->get_desc().label, "Filter[Film Filter] pong texture");
    EXPECT_EQ(readPixels(destination), readPixels(source));
}

TEST_F(FilterTest, CopiesTheResultWhenAStepIsOff) {
    addSteps(2);
    EXPECT_TRUE(filter.set_enabled(steps[0], false));
    // A kernel that isn't part of the chain is refused.
    EXPECT_FALSE(filter.set_enabled(std::make_shared<PassKernel>(testQueue()), false));
    filter.process(source, destination);
    ASSERT_EQ(runs.size(), 1u);
    EXPECT_EQ(runs[0].from, source);
    // The remaining step writes to an intermediate texture, and a copy that isn't in the list
    // brings its result to the destination.
    EXPECT_NE(runs[0].to, destination);
    EXPECT_EQ(readPixels(destination), readPixels(source));
}

TEST_F(FilterTest, WorksInTheSmallerSize) {
    addSteps(2);
    const TexturePointer larger = makeTexture(8, 8);
    filter.process(source, larger);
    // Even the last step works at 4 x 4; the enlargement to 8 x 8 comes after it.
    EXPECT_EQ(runs[1].to->get_width(), 4u);
    EXPECT_EQ(readPixels(larger).front(), readPixels(source).front());
}

TEST_F(FilterTest, CopiesWithoutSteps) {
    filter.process(source, destination);
    EXPECT_EQ(readPixels(destination), readPixels(source));
    // Source and destination may be the same texture, and the picture survives that.
    filter.process(source, source);
    EXPECT_EQ(readPixels(destination), readPixels(source));
}

TEST_F(FilterTest, RunsInnerChainsInPlace) {
    const auto inner = std::make_shared<Filter>(testQueue());
    for (int i = 0; i < 2; ++i)
        inner->add(std::make_shared<Recorder>(runs));
    // An inner chain added this way needs no intermediate textures: its first step goes to the
    // destination, and its second reads and writes there.
    filter.add(inner, true, true);
    filter.process(source, destination);
    ASSERT_EQ(runs.size(), 2u);
    EXPECT_EQ(runs[0].from, source);
    EXPECT_EQ(runs[0].to, destination);
    EXPECT_EQ(runs[1].from, destination);
    EXPECT_EQ(runs[1].to, destination);
    EXPECT_EQ(readPixels(destination), readPixels(source));
}
