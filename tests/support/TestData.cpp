/*
 * Gives a test program its own data folder, points the environment at it and ends its session. The
 * folder is made at the first call of testDataDir(), and prepareTests() must run before anything
 * asks for the user's data.
 */
#include "support/TestData.h"

#include "app/Paths.h"

#include <QCoreApplication>
#include <QTimer>
#include <fstream>
#include <gmock/gmock.h>
#include <stdlib.h>

namespace {
struct TemporaryFolder {
    std::filesystem::path path = qEnvironmentVariable("ORVITONE_TEST_DATA").toStdString();
    // Read from the path before the constructor's body can fill it, so it must stay below it. Only
    // a folder made here is removed at the end.
    const bool isShared = !path.empty();
    TemporaryFolder() {
        if (isShared)
            return;
        // Killed runs leave theirs behind, and process ids come again.
        std::string name = std::filesystem::temp_directory_path() / "orvitone-test-XXXXXX";
        path = mkdtemp(name.data());
    }
    ~TemporaryFolder() {
        std::error_code ignored;
        if (!isShared)
            std::filesystem::remove_all(path, ignored);
    }
};
} // namespace

const std::filesystem::path& testDataDir() {
    static const TemporaryFolder folder;
    return folder.path;
}

void prepareTests(int& argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    // Compiled kernels outlive a run: compiling them takes longer than all tests together.
    const std::filesystem::path cache = CACHE_DIR;
    for (const char* name : {"pocl", "gpu_cache"})
        std::filesystem::create_directories(cache / name);
    qputenv("QT_MEDIA_BACKEND", "ffmpeg");
    qputenv("POCL_CACHE_DIR", (cache / "pocl").c_str());
    qputenv("XDG_DATA_HOME", testDataDir().c_str());
    std::error_code isThere;
    // In a shared folder the link exists already, which is no failure.
    std::filesystem::create_directory_symlink(cache / "gpu_cache", userDataDir() + "/gpu_cache", isThere);
}

int runTests() {
    const int result = RUN_ALL_TESTS();
    endSession();
    return result;
}

void endSession() {
    // A quit before exec() would be lost, so a timer asks for it once the loop runs. Leaving the
    // loop makes Qt emit aboutToQuit.
    QTimer::singleShot(0, qApp, &QCoreApplication::quit);
    QCoreApplication::exec();
}

void useFilmProfiles() {
    // The made profiles mirror the test folder: user data in its subfolder a/b is linked to
    // profiles/a/b/LUTs.
    const auto made = std::filesystem::path(CACHE_DIR) / "profiles" /
                      std::filesystem::relative(userDataDir(), testDataDir()) / "LUTs";
    std::error_code isThere;
    std::filesystem::create_directory_symlink(made, userDataDir() + "/LUTs", isThere);
}

std::filesystem::path testFile(const std::string& name) {
    return std::filesystem::path(TESTS_DIR) / name;
}

void writeFile(const std::filesystem::path& path, const std::string& bytes) {
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << bytes;
}
