#pragma once

#include "gpu/Device.h"

#include <atomic>
#include <string>
#include <string_view>

// From the text of the kernels to the kernels of a device.

namespace orvitone {

/// Every kernel of the program in one OpenCL C text, made at build time of `framework/shaders/opencl`.
extern const std::string_view kernelLibraryText;

namespace opencl {
/// Whether kernels of CPU devices reach texels in memory. Tests switch it off to go the way of graphics
/// cards; what was made on a queue before doesn't suit it any more.
inline std::atomic<bool> texels_in_memory = true;

/// A command queue with its device and context. Queues belong to the pool that lent them.
struct Context {
    explicit Context(CommandQueue onQueue);
    bool isCpu() const;
    /// Whether textures lie in the host's memory, where kernels reach their texels. All that differs between
    /// CPU devices and graphics cards for that reason asks this.
    bool reachesTexels() const { return texels_in_memory && isCpu(); }

    CommandQueue queue;
    cl_device_id device = nullptr;
    cl_context context = nullptr;
};

/// The kernel of this name for this queue, made on first use. Its arguments lie on the handle, so each queue
/// has its own one.
cl_kernel findKernel(const Context& context, const std::string& name, const std::string& libraryPath);
} // namespace opencl

/// The built library of a device as a file in the user's data, because building it takes long. The program
/// fills it when the user chooses a device; without it the first kernel on a device builds the library for
/// this run only.
class GPULibraryCache {
public:
    explicit GPULibraryCache(CommandQueue queue)
        : m_context(queue) {}

    /// Whether there is an intact one for this version of the device's driver.
    bool has_cache(const std::string& source) const;

    /// Builds the source and keeps the result; false when it can't be written. Throws the compiler's
    /// messages.
    bool compile_cache(const std::string& source) const;

private:
    opencl::Context m_context;
};

/// A kernel source that the program or a library in it exports as a symbol: the name with "_" for "." and
/// "/", and its length as the same with "_len". Throws when there is none.
std::string named_source(const std::string& name);

} // namespace orvitone
