/*
 * Checks how compute devices are ranked, chosen and remembered, and how their queues and built
 * kernels are handed out. The ranking tests work on given names alone. The others share the
 * program-wide manager and settings and need a usable OpenCL device, so a test has to leave the
 * stored choice as it was and give back the queues it borrows.
 */
#include "engine/DeviceManager.h"

#include "app/Hash.h"
#include "app/SettingsStore.h"
#include "gpu/KernelLibrary.h"
#include "support/LogCapture.h"

#include <future>
#include <gmock/gmock.h>
#include <opencv2/core.hpp>

using namespace std::chrono_literals;
using testing::HasSubstr;

namespace {
class DeviceManagerTest : public testing::Test {
protected:
    DeviceManager& manager = DeviceManager::instance();
};
} // namespace

TEST(DeviceScore, PrefersTheFasterDeviceByItsName) {
    // The scores fit a base for the family plus the model number: TITAN RTX has no number and gets
    // 6000, RTX 3080 gets 6000 + 3080. The last name has more digits than an int can hold and must
    // still give a finite score.
    const std::pair<const char*, int> cases[] = {
        {"NVIDIA Corporation: NVIDIA GeForce RTX 3080", 9080},
        {"NVIDIA Corporation: NVIDIA RTX A4000", 11000},
        {"NVIDIA Corporation: Quadro P4000", 11000},
        {"NVIDIA Corporation: NVIDIA TITAN RTX", 6000},
        {"Advanced Micro Devices, Inc.: AMD Radeon RX 6800 XT", 12800},
        {"Advanced Micro Devices, Inc.: AMD Radeon Pro 560", 5560},
        {"Intel(R) Corporation: Intel(R) UHD Graphics 630", 730},
        {"Intel(R) Corporation: Intel(R) Iris(R) Xe Graphics", 100},
        {"Intel: Iris Xe Max", 2000},
        {"Apple: Apple M2 Max", 10230},
        {"AuthenticAMD: pthread-x", 1},
        {"GeForce 99999999999999999999", 1'004'000},
    };
    for (const auto& [name, score] : cases)
        EXPECT_EQ(scoreDeviceName(name), score) << name;
}

TEST(DeviceScore, AnyGpuComesBeforeAnyCpu) {
    // The flag decides before the name does: the Ryzen entry is marked false and stays behind
    // gfx1030, though its name contains Radeon. Within each group the name's score decides.
    std::vector<std::string> names;
    for (const DeviceEntry& device : bestFirst({{"pthread", 0, false},
                                                {"Ryzen 7 with Radeon Graphics", 1, false},
                                                {"gfx1030", 2, true},
                                                {"UHD Graphics 630", 3, true}}))
        names.push_back(device.name);
    EXPECT_THAT(names, testing::ElementsAre("UHD Graphics 630", "gfx1030", "Ryzen 7 with Radeon Graphics",
                                            "pthread"));
}

TEST_F(DeviceManagerTest, ChoosesAndSavesADeviceAtTheFirstStart) {
    ASSERT_FALSE(manager.devices().empty());
    EXPECT_TRUE(manager.hasSelectedDevice());
    const std::string& chosen = SettingsStore::instance().settings.system.deviceId;
    // Must hold before the search in the file, as every text contains the empty string.
    EXPECT_NE(chosen, "");
    EXPECT_THAT(readFile(settingsFilePath()), HasSubstr(chosen));
}

TEST_F(DeviceManagerTest, ADeviceThatCannotBeUsedIsNotChosen) {
    std::string& stored = SettingsStore::instance().settings.system.deviceId;
    // A copy, because stored refers to the live setting and would equal itself after any change.
    const std::string chosen = stored;
    EXPECT_FALSE(manager.setDevice("a device of last year"));
    EXPECT_EQ(stored, chosen);
    EXPECT_TRUE(manager.hasSelectedDevice());
}

TEST_F(DeviceManagerTest, TheNinthBorrowerWaitsForAQueue) {
    std::vector<DeviceManager::Queue> queues;
    for (int i = 0; i < 8; ++i)
        queues.push_back(manager.getCommandQueue());
    auto ninth = std::async([&] { return bool(manager.getCommandQueue()); });
    EXPECT_EQ(ninth.wait_for(50ms), std::future_status::timeout);
    // Destroying the borrowed queue gives it back, which lets the waiting thread go on.
    queues.pop_back();
    EXPECT_TRUE(ninth.get());
}

TEST_F(DeviceManagerTest, BuildsALibraryOnce) {
    // The cached files' names begin with the source's hash as 16 hex digits. They are removed so
    // that success comes from a build and not from a file found there.
    const std::string source = "kernel void one(global int* out) { *out = 1; }";
    // Of an earlier run.
    for (const auto& file : std::filesystem::directory_iterator(gpuCacheDir()))
        if (file.path().filename().string().starts_with(cv::format("%016lx", fnv1a64(source))))
            std::filesystem::remove(file);
    const DeviceEntry& device = manager.devices().front();
    EXPECT_TRUE(manager.prepareKernels(device, source));
    EXPECT_TRUE(orvitone::GPULibraryCache(manager.getCommandQueue()).has_cache(source));

    const LogCapture log;
    EXPECT_FALSE(manager.prepareKernels(device, "kernel void broken() { nonsense; }"));
    EXPECT_THAT(log.text(),
                HasSubstr("GPU cache compile failed (background): Unable to build OpenCL program"));
}
