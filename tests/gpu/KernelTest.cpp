/*
 * Checks what kernels have in common: the layout of a launch, the copy with resizing, the errors
 * for missing arguments, the device limits, and the use from several threads. The copying kernel
 * serves as the example throughout. Pictures whose red is the column number make it visible where
 * a copy was read.
 */
#include "support/Gpu.h"

#include <thread>

using namespace orvitone;

namespace {
/// Red is the column.
TexturePointer columns(std::size_t width, std::size_t height) {
    return makeTexture(width, height, [](float x, float) { return Pixel{x, 0, 0, 1}; });
}
std::vector<float> firstRow(const TexturePointer& texture) {
    std::vector<float> row = readChannel(texture);
    row.resize(texture->get_width());
    return row;
}
std::vector<std::size_t> numbers(const CommandEncoder::ComputeSize& layout) {
    return {layout.grid.width,   layout.grid.height, layout.grid.depth,     layout.block.width,
            layout.block.height, layout.block.depth, layout.threads_in_grid};
}
} // namespace

TEST(Kernel, LaysOutItsLaunch) {
    // The layout lists grid, block and the number of blocks. The grid is rounded up to whole
    // blocks: with blocks of 16 x 16, 1000 x 600 becomes 1008 x 608, and 63 * 38 = 2394. The depth
    // isn't part of that number, so 33 levels still count 1 * 3 blocks. A limit of 0 gives blocks
    // of one item, and an empty size stays empty.
    const struct {
        std::size_t blockMaxSize;
        CommandEncoder::Size size;
        std::vector<std::size_t> layout;
    } cases[] = {
        {256, {1000, 600}, {1008, 608, 1, 16, 16, 1, 2394}},
        {4096, {1000, 600}, {1024, 608, 1, 128, 32, 1, 152}},
        {300, {18, 16}, {18, 16, 1, 18, 16, 1, 1}},
        {1024, {33, 33, 33}, {64, 48, 33, 64, 16, 1, 3}},
        {64, {16, 4}, {16, 4, 1, 16, 4, 1, 1}},
        {8, {9, 2}, {16, 2, 1, 8, 1, 1, 4}},
        {0, {3, 1}, {3, 1, 1, 1, 1, 1, 3}},
        {256, {0, 0, 0}, {0, 0, 0, 16, 16, 1, 0}},
    };
    for (const auto& [blockMaxSize, size, layout] : cases)
        EXPECT_EQ(numbers(computeSize(blockMaxSize, size)), layout) << blockMaxSize;
}

TEST(Kernel, CopiesATextureAndResizesIt) {
    const TexturePointer source = columns(5, 5);
    // An equal size is copied exactly. Three columns spread over five lie at 0, 2 and 4, but are
    // read a tenth of a pixel to the left, which gives 1.9 and 3.9; the edge keeps the first at 0.
    const struct {
        std::size_t width, height;
        std::vector<float> row;
    } cases[] = {{5, 5, {0, 1, 2, 3, 4}}, {3, 5, {0, 1.9f, 3.9f}}, {1, 1, {0}}};
    for (const auto& [width, height, row] : cases) {
        const TexturePointer destination = makeTexture(width, height);
        PassKernel(testQueue(), source, destination).process();
        EXPECT_THAT(firstRow(destination), areNear(row)) << width;
    }
}

TEST(Kernel, NamesWhatItLacks) {
    const auto messageOf = [](Kernel& kernel) -> std::string {
        try {
            kernel.process();
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        // No exception gives an empty text, which fails the comparison.
        return "";
    };
    PassKernel pass(testQueue());
    EXPECT_EQ(messageOf(pass), "get_encoder_size must be defined for kernel: kernel_orvitone_pass");

    // This kernel has its source, so it gets past the size and fails at the empty buffer instead.
    struct WithMissingBuffer : PassKernel {
        using PassKernel::PassKernel;
        void setup(CommandEncoder& encoder) override { encoder.add(MemoryPointer()); }
    } buffer(testQueue(), columns(2, 2));
    EXPECT_EQ(messageOf(buffer),
              "Unable to pass to kernel kernel_orvitone_pass the memory object at index: 1");
}

TEST(Kernel, KnowsTheLimitsOfItsDevice) {
    const PassKernel pass(testQueue());
    EXPECT_GE(pass.get_max_texture_size(TextureDesc::Texture2D).height, 2048u);
    EXPECT_GE(pass.get_max_texture_size(TextureDesc::Texture3D).depth, 256u);
    // A third size makes the texture a cube without being told its type.
    EXPECT_EQ(pass.make_texture(64, 64, 64)->get_desc().type, TextureDesc::Texture3D);
}

// Each queue binds the arguments of its own kernels, and the CPU runtime bears no growing pictures side by
// side.
TEST(Kernel, RunsOnSeveralThreads) {
    std::vector<std::jthread> threads;
    std::atomic<int> failures = 0;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&failures, thread] {
            const LentQueue queue(gpu_device_cache::instance().get_default_command_queue());
            for (std::size_t round = 0; round < 60; ++round) {
                // The width grows from 64 to 3840, so no round can reuse a texture of the one
                // before.
                const std::size_t width = 64 + 64 * round;
                // The colour is the number of the thread, so pixels that went to the wrong one are
                // noticed.
                const std::vector<Pixel> pixels(width * 256, Pixel{static_cast<float>(thread), 0, 0, 1});
                const TextureDesc desc = TextureDesc::rgba(width, 256);
                const auto source = TextureHolder::Make(queue, desc, pixels.data());
                const auto destination = TextureHolder::Make(queue, desc);
                // The last argument alternates, and the contents are read right after in either
                // case, so reading has to deliver the finished copy.
                PassKernel(queue, source, destination, round % 2 == 0).process();
                std::vector<Pixel> copy;
                // A failed read and a wrong copy count alike, as one failure per round.
                failures += destination->get_contents(copy) || copy != pixels;
            }
        });
    // Destroying the threads joins them. The count is final just after that, and it must outlive
    // them, although it is declared later.
    threads.clear();
    EXPECT_EQ(failures, 0);
}
