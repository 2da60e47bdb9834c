#pragma once

#include "gpu/DeviceMemory.h"
#include "gpu/Error.h"
#include "gpu/KernelLibrary.h"

#include <atomic>
#include <stdexcept>

namespace orvitone {

/// How a buffer or texture is used; values may be combined. DeviceOnly is for what one queue needs for a
/// while: no other queue may read it, as its memory is used again once it is released.
enum MemoryFlags { ReadWrite = 1, WriteOnly = 2, ReadOnly = 4, DeviceOnly = 8 };

/// Whether buffers and textures lie in memory that the host reaches too: the user's choice, read whenever one
/// is made.
inline std::atomic<bool> shared_memory_enabled = false;

namespace texture {
/// The one exception with which making a texture fails, and a buffer for which the device has no room.
struct memory_exception : std::runtime_error {
    using runtime_error::runtime_error;
};
} // namespace texture

/// A buffer on the device.
class MemoryHolder {
public:
    /// Throws when the device has no room. Without data the contents are undefined.
    static std::shared_ptr<MemoryHolder> Make(CommandQueue queue, const void* data, std::size_t length,
                                              int flags = ReadWrite);

    /// The host's own memory, which must live as long as the buffer.
    static std::shared_ptr<MemoryHolder> Share(CommandQueue queue, void* data, std::size_t length);

    /// Another owner's buffer.
    static std::shared_ptr<MemoryHolder> Make(CommandQueue queue, cl_mem buffer);

    std::size_t get_length() const { return m_length; }
    cl_mem get_memory() const { return m_memory.get(); }

    /// Wait for the kernels before them on the queue.
    Error get_contents(void* target, std::size_t length) const;
    template <class T>
    Error get_contents(std::vector<T>& values) const {
        values.resize(m_length / sizeof(T));
        return get_contents(values.data(), m_length);
    }

    /// Brings what kernels wrote to the memory that the host shares. Waits as the others do.
    Error give_to_host() const;

    /// Lets the host write all of it in place, without a copy of its own. Waits as the others do.
    Error write(const std::function<void(void* bytes)>& work) const;

private:
    Error map(cl_map_flags access, const std::function<void(void* bytes)>& work) const;
    MemoryHolder(CommandQueue queue, opencl::Memory memory, std::size_t length)
        : m_queue(queue)
        , m_memory(std::move(memory))
        , m_length(length) {}

    CommandQueue m_queue;
    opencl::Memory m_memory;
    std::size_t m_length;
};
using MemoryPointer = std::shared_ptr<MemoryHolder>;

} // namespace orvitone
