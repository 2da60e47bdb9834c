/*
 * Checks the shared pool of devices and the queues it lends. Queues are taken and given back by
 * hand here, so a test has to return what it takes. The case without any device runs in a process
 * of its own, because the pool is a single instance that other tests rely on.
 */
#include "support/Gpu.h"

#include <set>

using namespace orvitone;

TEST(Device, IsListedByTypeAndName) {
    auto& pool = gpu_device_cache::instance();
    const DevicePointer device = pool.get_default_device();
    ASSERT_TRUE(device);
    EXPECT_THAT(pool.get_device_list(device::get_type(device)), testing::Contains(device));
    EXPECT_THAT(pool.get_device_list(device::Other), testing::IsEmpty());
    EXPECT_EQ(pool.get_device(device::get_id(device)), device);
    EXPECT_EQ(device::get_name(device), device->vendor + ": " + device->name);
    EXPECT_GT(device->maxWorkGroupSize, 0u);
    EXPECT_EQ(device::get_name(nullptr), "unknown");
    // A null device is a valid question and gets a fixed answer.
    EXPECT_EQ(device::get_id(nullptr), device::none);
}

TEST(Device, LendsEachQueueToOneUserAndNeverRunsOut) {
    auto& pool = gpu_device_cache::instance();
    std::set<CommandQueue> queues;
    // None is returned meanwhile, so a queue lent twice would make the set smaller than 17.
    for (int i = 0; i < 17; ++i)
        queues.insert(pool.get_default_command_queue());
    EXPECT_EQ(queues.size(), 17u);
    EXPECT_EQ(queues.count(nullptr), 0u);
    for (const CommandQueue queue : queues) {
        EXPECT_TRUE(pool.return_command_queue(queue));
        // Returning a queue a second time is harmless and still answers true.
        EXPECT_TRUE(pool.return_command_queue(queue));
    }
    const CommandQueue again = pool.get_default_command_queue();
    // The pool hands out a returned queue again instead of making another.
    EXPECT_EQ(queues.count(again), 1u);
    pool.return_command_queue(again);

    EXPECT_EQ(pool.get_command_queue(device::none), nullptr);
    EXPECT_FALSE(pool.return_command_queue(nullptr));
}

TEST(DeviceDeathTest, IsAbsentWithoutAnOpenCLRuntime) {
    // This style starts the test program anew, so the variable is set before the pool and the
    // OpenCL loader first look for devices.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            setenv("OCL_ICD_VENDORS", "/nonexistent", 1);
            auto& pool = gpu_device_cache::instance();
            const bool empty = pool.get_device_list().empty() && !pool.get_default_device() &&
                               !pool.get_default_command_queue();
            std::exit(empty ? 0 : 1); // unlike _exit, takes its temporary folder along
        },
        testing::ExitedWithCode(0), "");
}
