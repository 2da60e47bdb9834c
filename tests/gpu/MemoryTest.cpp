/*
 * Checks when device memory is handed out a second time, by comparing raw handles of holders that
 * are already gone, and that failures and large contents are dealt with.
 */
#include "support/Gpu.h"

using namespace orvitone;

TEST(Memory, IsUsedAgainOnItsQueueOnly) {
    const LentQueue other(gpu_device_cache::instance().get_default_command_queue());
    constexpr std::size_t megabyte = 1 << 20;
    const auto memoryOf = [](CommandQueue queue, std::size_t length, int flags) {
        // The holder dies at the end of this statement, so the handle is only good for comparing.
        // Its memory is free for the next request by then.
        return MemoryHolder::Make(queue, nullptr, length, flags)->get_memory();
    };
    const cl_mem first = memoryOf(testQueue(), 8 * megabyte, DeviceOnly);
    EXPECT_NE(memoryOf(other, 8 * megabyte, DeviceOnly), first);
    EXPECT_NE(memoryOf(testQueue(), 8 * megabyte, ReadWrite), first);
    EXPECT_NE(memoryOf(testQueue(), 9 * megabyte, DeviceOnly), first);
    EXPECT_NE(memoryOf(testQueue(), megabyte, DeviceOnly), first);

    // A slightly smaller request takes the free 8 MB, although 1 MB did not. The holder reports
    // the 7 MB asked for, not the size of the memory behind it.
    const auto second = MemoryHolder::Make(testQueue(), nullptr, 7 * megabyte, DeviceOnly);
    EXPECT_EQ(second->get_memory(), first);
    EXPECT_EQ(second->get_length(), 7 * megabyte);
    EXPECT_NE(memoryOf(testQueue(), 8 * megabyte, DeviceOnly), first) << "it is taken";
}

TEST(Memory, FailsAsTexturesDo) {
    EXPECT_THROW(MemoryHolder::Make(testQueue(), nullptr, std::size_t{1} << 50), texture::memory_exception);
}

TEST(Memory, HoldsLargeContents) {
    // 3 << 20 integers make 12 MB, and each value is its own index, so a part copied to the wrong
    // place shows.
    std::vector<int> values(3 << 20), copy;
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = static_cast<int>(i);
    const auto memory = MemoryHolder::Make(testQueue(), values.data(), values.size() * sizeof(int));
    EXPECT_FALSE(memory->get_contents(copy));
    EXPECT_EQ(copy, values);
}
