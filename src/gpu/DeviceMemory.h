#pragma once

#include "gpu/Device.h"

#include <functional>

namespace orvitone::opencl {

/// What makes released memory good for the next buffer or texture.
struct MemoryKind {
    CommandQueue queue = nullptr;
    cl_mem_flags flags = 0;
    std::size_t bytes = 0;
    cl_channel_type type = 0; ///< of a texture
    std::array<std::size_t, 3> size{};
};

struct ReleaseMemory {
    MemoryKind kind; ///< no queue for memory that nobody else may get
    void operator()(cl_mem memory) const;
};
using Memory = std::unique_ptr<_cl_mem, ReleaseMemory>;

/// Makes a buffer or image with these flags, on the host's memory if there is any.
using CreateMemory = std::function<cl_mem(cl_mem_flags flags, void* host)>;

/// Memory with these first contents; without data they are undefined. `reusable` memory is used again on the
/// same queue once it is released. There its next user works after the last one, while other memory must wait
/// until that has finished, so that a long queue of work would take ever more. CPU devices work on memory of
/// the host, which takes longer to get new than most kernels take to fill it: they get it in large pages.
/// Empty when there is none.
Memory allocate(MemoryKind kind, const void* data, bool reusable, const CreateMemory& create);

/// How many bytes the device has for new contents; all that it has, where nobody can tell what is in use.
std::uint64_t availableMemory(CommandQueue queue);

/// For a queue that nobody uses for now: keeps only what a preview soon needs again.
void release_spare_memory(CommandQueue queue);
/// All of it, when memory runs short.
void release_spare_memory();
/// When the device has no memory left: the same, and waits for work on the queue, which still uses what was
/// released.
void make_room(CommandQueue queue);

} // namespace orvitone::opencl
