#include "app/Paths.h"
#include "support/TestData.h"

#include <QApplication>
#include <gmock/gmock.h>

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    // Compiled kernels outlive a run: compiling them takes longer than all tests together.
    const std::filesystem::path cache = CACHE_DIR;
    // __FILE__ is relative to the build folder.
    std::filesystem::current_path(cache.parent_path());
    for (const char* name : {"pocl", "gpu_cache"})
        std::filesystem::create_directories(cache / name);
    qputenv("POCL_CACHE_DIR", (cache / "pocl").c_str());
    qputenv("XDG_DATA_HOME", testDataDir().c_str());
    const QApplication application(argc, argv);
    std::filesystem::create_directory_symlink(cache / "gpu_cache", userDataDir() + "/gpu_cache");
    return RUN_ALL_TESTS();
}
