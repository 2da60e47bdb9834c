/*
 * Checks how kernels are built from source, kept on disk and found by name. A small library
 * defined here stands in for an exported source, and its one kernel writes a number to a buffer.
 * The first test works directly on the cache file, so it must compute the same file name as the
 * cache. The others check the errors for broken or unknown sources and kernels.
 */
#include "app/Files.h"
#include "app/Hash.h"
#include "app/Paths.h"
#include "support/Gpu.h"
#include "support/TestData.h"

using namespace orvitone;

// Found by name, as in the sources that a plug-in exports.
extern "C" {
// A const at this level would be private to its file without extern, and a lookup by name couldn't
// find it.
extern const char test_library_cl[] =
    "kernel void fill(global int* out, int value) { out[get_global_id(0)] = value; }";
// The length leaves out the terminating zero.
extern const std::uint32_t test_library_cl_len = sizeof test_library_cl - 1;
}

namespace {
int runFill(CommandQueue queue) {
    const MemoryPointer buffer = MemoryHolder::Make(queue, nullptr, sizeof(int));
    Function fill(queue, "fill", false, "test/library.cl");
    // One group of one item is launched, with the buffer and the value in the order of the
    // kernel's parameters.
    fill.execute({{1, 1}, {1, 1}, 1}, [&](CommandEncoder& encoder) { encoder.add(buffer, 7); });
    std::vector<int> values;
    buffer->get_contents(values);
    return values.at(0);
}

std::string cacheFileOf(const std::string& source) {
    char name[40];
    const std::string device = gpu_device_cache::instance().get_default_device()->name;
    // The name joins the hashes of source and device, so another device gets its own file. It
    // takes 35 characters at most with the final zero.
    std::snprintf(name, sizeof name, "/%016lx_%lx", fnv1a64(source), fnv1a64(device));
    return gpuCacheDir() + name;
}
} // namespace

TEST(KernelLibrary, KeepsABuiltLibraryAndIgnoresADamagedOne) {
    const std::string source = test_library_cl;
    const std::string path = cacheFileOf(source);
    // The file outlives the process, and one from an earlier run would spoil the first check.
    std::filesystem::remove(path);
    const GPULibraryCache cache(testQueue());
    EXPECT_FALSE(cache.has_cache(source));
    EXPECT_TRUE(cache.compile_cache(source));
    EXPECT_TRUE(cache.has_cache(source));

    // The CPU runtime ends the process when it gets such a binary.
    const std::string built = readFile(path);
    for (const std::string& damaged : {std::string(), std::string("not a program"), built.substr(0, 500)}) {
        writeFile(path, damaged);
        EXPECT_FALSE(cache.has_cache(source));
    }
    // The cut file still lies there, so this has to build from source. The next call then replaces
    // the file.
    EXPECT_EQ(runFill(testQueue()), 7);
    EXPECT_TRUE(cache.compile_cache(source));
    EXPECT_TRUE(cache.has_cache(source));
}

TEST(KernelLibrary, ReportsWhatTheCompilerSays) {
    try {
        GPULibraryCache(testQueue())
            .compile_cache("#line 12 \"film/grain.cl\"\nkernel void broken() { nonsense; }");
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), testing::StartsWith("Unable to build OpenCL program from: '"));
        EXPECT_THAT(error.what(), testing::HasSubstr("film/grain.cl:12"));
    }
}

TEST(KernelLibrary, ReportsMissingKernelsEachTime) {
    // The second round shows that a failed lookup isn't remembered as a success.
    for (int i = 0; i < 2; ++i)
        EXPECT_THROW(Function(testQueue(), "no_such_kernel"), std::runtime_error);
    EXPECT_THROW(named_source("no/such.cl"), std::runtime_error);
}
