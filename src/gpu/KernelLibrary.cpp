/*
 * Turns OpenCL C text into kernel handles and keeps built programs as files. findKernel looks
 * first for a handle made for the queue, then for a program of the context, and otherwise builds
 * one, from a cached binary if an intact one is accepted and from the text if not. compile_cache
 * writes the cache files, each a binary followed by a seal that readCache checks before the binary
 * reaches the runtime. Building happens under one lock; findKernel takes its own lock before that
 * one, and this order must stay the same everywhere.
 */
#include "gpu/KernelLibrary.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "app/Paths.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <dlfcn.h>
#include <filesystem>
#include <map>
#include <stdexcept>

namespace orvitone {
namespace {

// Building from text, building from a binary and sealing all use this string, so a change to the
// options makes existing cache files count as not intact.
std::string buildOptions(const opencl::Context& context) {
    const std::string options =
        "-cl-std=CL2.0 -cl-kernel-arg-info -cl-unsafe-math-optimizations -cl-single-precision-constant";
    return context.reachesTexels() ? options + " -DORVT_TEXELS_IN_MEMORY" : options;
}

struct ReleaseProgram {
    void operator()(cl_program program) const { clReleaseProgram(program); }
};
using Program = std::unique_ptr<_cl_program, ReleaseProgram>;

/// One program is built or cache file used at a time.
std::mutex& buildLock() {
    static std::mutex lock;
    return lock;
}

// The name joins a hash of the source and one of the device's name, so a changed source gets
// another file. Driver versions are not part of it: after a driver update the path is the same,
// and the seal tells that the binary is outdated. Two hashes of up to 16 digits, the underscore
// and the final zero take 34 of the 40 characters.
std::string cacheFile(const opencl::Context& context, std::string_view source) {
    char device[1024] = "";
    if (clGetDeviceInfo(context.device, CL_DEVICE_NAME, sizeof device, device, nullptr) != CL_SUCCESS)
        throw std::runtime_error("Unable to get OpenCL device info");
    char name[40];
    std::snprintf(name, sizeof name, "%016lx_%lx", fnv1a64(source), fnv1a64(device));
    return gpuCacheDirVerbose() + "/" + name;
}

/// Ends a cache file: some runtimes end the process when they get a damaged binary, or one of another
/// version. Kernels built with other options take other arguments.
std::string sealOf(const opencl::Context& context, std::string_view binary) {
    std::string sealed = buildOptions(context);
    sealed += binary;
    for (const cl_device_info version : {CL_DRIVER_VERSION, CL_DEVICE_VERSION}) {
        // Starts empty, so a version that can't be queried adds nothing to the seal.
        char text[1024] = "";
        clGetDeviceInfo(context.device, version, sizeof text, text, nullptr);
        sealed += text;
    }
    return sha256Hex(sealed);
}

/// The binary, or nothing when there is no intact one.
std::string readCache(const opencl::Context& context, const std::string& path) {
    // A SHA-256 sum has 32 bytes, hence 64 hexadecimal digits. A file no longer than that holds no
    // binary, and the test also keeps the subtraction below from wrapping around.
    constexpr std::size_t sealSize = 64;
    std::string binary = readFile(path);
    if (binary.size() <= sealSize)
        return {};
    const std::string seal = binary.substr(binary.size() - sealSize);
    binary.resize(binary.size() - sealSize);
    return sealOf(context, binary) == seal ? binary : std::string();
}

std::string buildLog(cl_program program, cl_device_id device) {
    std::size_t length = 0;
    // The first call asks only for the length, the second fills a string of that size.
    clGetProgramBuildInfo(program, device, CL_PROGRAM_BUILD_LOG, 0, nullptr, &length);
    std::string log(length, '\0');
    clGetProgramBuildInfo(program, device, CL_PROGRAM_BUILD_LOG, length, log.data(), nullptr);
    // The reported length includes the terminating zero; c_str() makes the appended text end
    // before it.
    return "[" + std::to_string(length) + "] " + log.c_str();
}

/// `purpose` begins the message of a failed build.
Program buildFromText(const opencl::Context& context, std::string_view source, const std::string& purpose) {
    const char* text = source.data();
    // The length is passed along because a string_view need not end with a zero.
    const std::size_t length = source.size();
    Program program(clCreateProgramWithSource(context.context, 1, &text, &length, nullptr));
    if (!program)
        throw std::runtime_error("Unable to create OpenCL program from exampleKernel.cl");
    if (clBuildProgram(program.get(), 1, &context.device, buildOptions(context).c_str(), nullptr, nullptr) !=
        CL_SUCCESS)
        throw std::runtime_error(purpose + ": \n" + buildLog(program.get(), context.device));
    return program;
}

/// Empty when the runtime rejects the binary.
Program buildFromBinary(const opencl::Context& context, const std::string& binary) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(binary.data());
    const std::size_t length = binary.size();
    Program program(
        clCreateProgramWithBinary(context.context, 1, &context.device, &length, &bytes, nullptr, nullptr));
    // A program made from a binary must still be built before kernels can be created from it.
    if (program && clBuildProgram(program.get(), 1, &context.device, buildOptions(context).c_str(), nullptr,
                                  nullptr) != CL_SUCCESS)
        program.reset();
    return program;
}

Program buildProgram(const opencl::Context& context, std::string_view source, const std::string& libraryPath,
                     const std::string& kernelName) {
    // Held from reading the file to the end of the build, so compile_cache can't replace the file
    // in between.
    const std::lock_guard lock(buildLock());
    const std::string path = cacheFile(context, source);
    if (const std::string binary = readCache(context, path); !binary.empty()) {
        if (Program program = buildFromBinary(context, binary))
            return program;
        // The next choice of the device writes it anew.
        std::error_code ignored;
        // A failed removal is ignored, since the build from text below doesn't depend on it.
        std::filesystem::remove(path, ignored);
    }
    return buildFromText(context, source,
                         "Unable to build OpenCL program from: '" + libraryPath + "' on: " + kernelName);
}

std::string readBinary(cl_program program) {
    cl_uint devices = 0;
    if (clGetProgramInfo(program, CL_PROGRAM_NUM_DEVICES, sizeof devices, &devices, nullptr) != CL_SUCCESS ||
        devices == 0)
        throw std::runtime_error("Unable to get CL_PROGRAM_NUM_DEVICES");
    // One size and one pointer are enough because programs here are built for a single device. For
    // several devices OpenCL would fill an array of each.
    std::size_t size = 0;
    if (clGetProgramInfo(program, CL_PROGRAM_BINARY_SIZES, sizeof size, &size, nullptr) != CL_SUCCESS)
        throw std::runtime_error("Unable to get CL_PROGRAM_BINARY_SIZES");
    std::string binary(size, '\0');
    char* bytes = binary.data();
    // The query expects an array of pointers to buffers, so it gets the address of the pointer and
    // the size of one pointer, not that of the binary.
    if (clGetProgramInfo(program, CL_PROGRAM_BINARIES, sizeof bytes, &bytes, nullptr) != CL_SUCCESS)
        throw std::runtime_error("Unable to get CL_PROGRAM_BINARIES");
    return binary;
}

} // namespace

opencl::Context::Context(CommandQueue onQueue)
    : queue(onQueue) {
    if (clGetCommandQueueInfo(queue, CL_QUEUE_DEVICE, sizeof device, &device, nullptr) != CL_SUCCESS)
        throw std::runtime_error("Unable to get OpenCL the device");
    if (clGetCommandQueueInfo(queue, CL_QUEUE_CONTEXT, sizeof context, &context, nullptr) != CL_SUCCESS)
        throw std::runtime_error("Unable to get OpenCL context");
}
bool opencl::Context::isCpu() const {
    cl_device_type type = 0;
    clGetDeviceInfo(device, CL_DEVICE_TYPE, sizeof type, &type, nullptr);
    return type == CL_DEVICE_TYPE_CPU;
}

bool GPULibraryCache::has_cache(const std::string& source) const {
    // Reads the whole file and computes its seal, so this costs more than a test for existence. It
    // doesn't try whether the runtime accepts the binary.
    return !readCache(m_context, cacheFile(m_context, source)).empty();
}

bool GPULibraryCache::compile_cache(const std::string& source) const {
    const std::lock_guard lock(buildLock());
    const Program program = buildFromText(m_context, source.empty() ? named_source(source) : source,
                                          "Unable to build OpenCL program from: '");
    const std::string binary = readBinary(program.get());
    // The seal goes last because readCache cuts it off the end. Writing happens under the build
    // lock, as does the reading in buildProgram.
    return atomicWriteText(cacheFile(m_context, source), binary + sealOf(m_context, binary));
}

std::string named_source(const std::string& name) {
    // For example, "shaders/blur.cl" becomes the symbol "shaders_blur_cl", with its length in
    // "shaders_blur_cl_len". Names that differ only in these characters lead to the same symbol.
    std::string symbol = name;
    std::ranges::replace_if(
        symbol, [](char c) { return c == '.' || c == '/'; }, '_');
    const auto fail = [&](const char* reason) {
        return std::runtime_error("could not find embedded opencl code for '" + name + "' error: " + reason);
    };
    // A null path opens the running program itself, whose lookup also covers the libraries loaded
    // with it. The handle is closed on each way out.
    const std::unique_ptr<void, int (*)(void*)> program(dlopen(nullptr, RTLD_LAZY), dlclose);
    if (!program)
        throw fail("embedding source is corrupted");
    const auto* text = static_cast<const char*>(dlsym(program.get(), symbol.c_str()));
    if (!text)
        throw fail("kernel source is not found");
    const auto* length = static_cast<const std::uint32_t*>(dlsym(program.get(), (symbol + "_len").c_str()));
    if (!length)
        throw fail("kernel source size is wrong");
    // Copies the text, so the result doesn't depend on the handle that is closed here.
    return {text, *length};
}

cl_kernel opencl::findKernel(const Context& context, const std::string& name,
                             const std::string& libraryPath) {
    // Neither is ever released: a pool of queues lives as long as the program.
    static std::mutex lock;
    static auto& programs = *new std::map<std::tuple<cl_context, bool, std::string>, Program>;
    static auto& kernels = *new std::map<std::tuple<CommandQueue, bool, std::string, std::string>, cl_kernel>;

    // Read once, so both keys agree even if the switch changes meanwhile. As part of the keys it
    // keeps apart kernels that take different arguments.
    const bool reachesTexels = context.reachesTexels();
    const std::lock_guard guard(lock);
    // The lookup inserts a null entry for a new key. If building throws, the entry stays null and
    // the next call tries again. The lock is held throughout, so a second thread asking for the
    // same kernel waits and then finds it.
    cl_kernel& kernel = kernels[{context.queue, reachesTexels, libraryPath, name}];
    if (kernel)
        return kernel;
    // Programs are kept for each context, so further queues of that context and other kernels of
    // the library need no new build.
    Program& program = programs[{context.context, reachesTexels, libraryPath}];
    if (!program)
        program = buildProgram(context, libraryPath.empty() ? kernelLibraryText : named_source(libraryPath),
                               libraryPath, name);
    kernel = clCreateKernel(program.get(), name.c_str(), nullptr);
    if (!kernel)
        throw std::runtime_error("Unable to create kernel for: " + name);
    return kernel;
}

} // namespace orvitone
