#include "support/TestData.h"

#include <QApplication>
#include <gmock/gmock.h>

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    // Compiled kernels outlive a run: compiling them takes longer than all tests together.
    const std::filesystem::path cache = CACHE_DIR;
    std::filesystem::create_directories(cache / "pocl");
    qputenv("POCL_CACHE_DIR", (cache / "pocl").c_str());
    qputenv("XDG_DATA_HOME", testDataDir().c_str());
    const QApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
