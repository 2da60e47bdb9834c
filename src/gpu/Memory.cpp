/*
 * Creates, adopts and reads OpenCL buffers, each tied to the queue on which its later transfers
 * run. The factories throw when they get no usable buffer, while transfers return an Error. Host
 * access goes through one blocking read or through one mapping helper, which both cover the whole
 * buffer.
 */
#include "gpu/Memory.h"

#include <QScopeGuard>
#include <stdexcept>

namespace orvitone {

MemoryPointer MemoryHolder::Make(CommandQueue queue, const void* data, std::size_t length, int flags) {
    cl_mem_flags access = CL_MEM_READ_WRITE;
    if (shared_memory_enabled)
        access |= CL_MEM_ALLOC_HOST_PTR;
    // Such a buffer can't be read or mapped by the host, so get_contents, give_to_host and write
    // return errors for it. One that starts with data keeps host access.
    if (!data && flags & DeviceOnly)
        access |= CL_MEM_HOST_NO_ACCESS;
    const auto create = [&](cl_mem_flags all, void* host) {
        return clCreateBuffer(opencl::Context(queue).context, all, length, host, nullptr);
    };
    opencl::Memory memory;
    // OpenCL has no buffers of zero bytes, so a length of 0 skips the allocation and ends in the
    // exception below.
    if (length)
        memory = opencl::allocate({queue, access, length}, data, flags & DeviceOnly, create);
    if (!memory)
        throw texture::memory_exception("Device memory could not be allocated with size: " +
                                        std::to_string(length));
    return MemoryPointer(new MemoryHolder(queue, std::move(memory), length));
}

MemoryPointer MemoryHolder::Share(CommandQueue queue, void* data, std::size_t length) {
    opencl::Memory memory(clCreateBuffer(opencl::Context(queue).context,
                                         CL_MEM_READ_WRITE | CL_MEM_USE_HOST_PTR, length, data, nullptr));
    if (!memory)
        throw texture::memory_exception("The device can't use host memory of size: " +
                                        std::to_string(length));
    return MemoryPointer(new MemoryHolder(queue, std::move(memory), length));
}

MemoryPointer MemoryHolder::Make(CommandQueue queue, cl_mem buffer) {
    cl_mem_object_type type = 0;
    if (clGetMemObjectInfo(buffer, CL_MEM_TYPE, sizeof type, &type, nullptr) != CL_SUCCESS)
        throw std::runtime_error("Device memory could not bind with device handler object");
    if (type != CL_MEM_OBJECT_BUFFER)
        throw std::runtime_error("Device memory is not a memory object");
    std::size_t length = 0;
    if (clGetMemObjectInfo(buffer, CL_MEM_SIZE, sizeof length, &length, nullptr) != CL_SUCCESS)
        throw std::runtime_error("Device memory could not get memory size");
    // The holder needs a reference of its own, since opencl::Memory takes over the one it is
    // given, as it does with a new buffer in Share. The caller still has to release its own.
    clRetainMemObject(buffer);
    return MemoryPointer(new MemoryHolder(queue, opencl::Memory(buffer), length));
}

Error MemoryHolder::get_contents(void* target, std::size_t length) const {
    // A larger target is fine: only m_length bytes are written and the rest stays as it was.
    if (length < m_length)
        return {ErrorCode::invalidArgument, "Buffer length not enough to copy memory object"};
    if (clEnqueueReadBuffer(m_queue, m_memory.get(), CL_TRUE, 0, m_length, target, 0, nullptr, nullptr) !=
        CL_SUCCESS)
        return {ErrorCode::failed, "Memory could not be read"};
    return {};
}

Error MemoryHolder::give_to_host() const {
    // The mapping itself makes the kernels' results visible in the host's memory, so there is
    // nothing to do while it lasts.
    return map(CL_MAP_READ, [](void*) {});
}

Error MemoryHolder::write(const std::function<void(void* bytes)>& work) const {
    // Invalidating spares the device from bringing over the old contents. What work finds there is
    // therefore undefined, and it must fill every byte.
    return map(CL_MAP_WRITE_INVALIDATE_REGION, work);
}

Error MemoryHolder::map(cl_map_flags access, const std::function<void(void* bytes)>& work) const {
    cl_int status = CL_SUCCESS;
    void* const bytes = clEnqueueMapBuffer(m_queue, m_memory.get(), CL_TRUE, access, 0, m_length, 0, nullptr,
                                           nullptr, &status);
    if (status != CL_SUCCESS)
        return {ErrorCode::failed, "Memory could not be mapped"};
    // Set up only once the mapping has succeeded, this also unmaps when work throws. The unmapping
    // is queued, not waited for, and bytes must not be used after work returns.
    const auto unmap =
        qScopeGuard([&] { clEnqueueUnmapMemObject(m_queue, m_memory.get(), bytes, 0, nullptr, nullptr); });
    work(bytes);
    return {};
}

} // namespace orvitone
