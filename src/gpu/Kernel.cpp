/*
 * Binds arguments to a kernel, works out how its work items are grouped, and enqueues it. A
 * caller's callback fills a CommandEncoder and answers with a size, which computeSize rounds up to
 * whole groups for the launch. Arguments are stored on the kernel handle, so they must be bound
 * before the launch and remain there if it is tried again. On CPU devices launches also pass
 * through a process-wide record of the widest run of each kernel. Failures become exceptions that
 * name the kernel.
 */
#include "gpu/Kernel.h"

#include "gpu/kernels/types.h"

#include <algorithm>
#include <map>
#include <shared_mutex>
#include <stdexcept>
#include <tuple>

namespace orvitone {

using Size = CommandEncoder::Size;
using ComputeSize = CommandEncoder::ComputeSize;

namespace {
/// The CPU runtime makes a new variant of a kernel for each run that is wider than all before, and ends the
/// process when two variants of one kernel run at the same time. So such a run has the device for itself; all
/// later ones share its variant.
class WidestRuns {
public:
    template <class Enqueue>
    cl_int run(CommandQueue queue, const std::string& kernel, const ComputeSize& layout, Enqueue enqueue) {
        const Size& block = layout.block;
        const Key key{kernel, block.width, block.height, block.depth};
        // A grid of 1920 x 1088 in blocks of 16 x 16 x 1 has the width 1920; a later one of 1280 x
        // 720 with the same blocks then counts as narrower and takes the shared path.
        const std::size_t width =
            std::max({layout.grid.width, layout.grid.height, block.depth * block.depth});
        {
            // The shared lock is held while enqueueing, so a wider run can't slip in between the
            // check and the launch.
            const std::shared_lock lock(m_lock);
            if (const auto widest = m_widest.find(key); widest != m_widest.end() && width <= widest->second)
                return enqueue();
        }
        // The exclusive lock keeps out new launches, and finish_all then waits for those already
        // enqueued. In the other order, a launch could start after the wait.
        const std::lock_guard lock(m_lock);
        gpu_device_cache::instance().finish_all();
        const cl_int status = enqueue();
        // Enqueueing returns before the kernel has ended, so the wait must come before the lock is
        // released.
        clFinish(queue);
        std::size_t& widest = m_widest[key];
        // Another thread may have stored a greater width between the two locks; the maximum keeps
        // it.
        widest = std::max(widest, width);
        return status;
    }

private:
    using Key = std::tuple<std::string, std::size_t, std::size_t, std::size_t>;
    // The greatest width so far for each kernel name and block size, guarded by m_lock.
    std::map<Key, std::size_t> m_widest;
    std::shared_mutex m_lock;
};
} // namespace

Size::Size(const TexturePointer& texture)
    : Size(0, 0, 0) {
    // A null texture leaves the size at 0 x 0 x 0.
    if (texture)
        *this = {texture->get_width(), texture->get_height(), texture->get_depth()};
}

// The position moves on only after an argument was accepted, so the message of a failure names the
// argument that failed.
void CommandEncoder::addNext(const TexturePointer& texture) {
    const std::string target = "Unable to pass to kernel " + m_name;
    if (!texture)
        throw std::runtime_error(target + " the memory object at index: " + place());
    const cl_mem memory = texture->get_memory();
    if (clSetKernelArg(m_kernel, m_next, sizeof memory, &memory) != CL_SUCCESS)
        throw std::runtime_error(target + " the texture buffer at index: " + place());
    ++m_next;
    const TextureDesc& desc = texture->get_desc();
    if (!m_wantsTexels || desc.type != TextureDesc::Texture2D)
        return;
    // The record takes the argument position right after its image, which the kernel's parameter
    // list must match. Counting it in m_texels keeps it out of error messages: after two images
    // with records m_next is 4, but place() gives 2, the caller's own index.
    add(ORVT_Texels{reinterpret_cast<unsigned long>(texture->host_texels()), static_cast<int>(desc.width),
                    static_cast<int>(desc.height), desc.pixel_format == TextureDesc::HalfFloat});
    ++m_texels;
}

void CommandEncoder::addNext(const MemoryPointer& buffer) {
    const cl_mem memory = buffer ? buffer->get_memory() : nullptr;
    if (!memory || clSetKernelArg(m_kernel, m_next, sizeof memory, &memory) != CL_SUCCESS)
        throw std::runtime_error("Unable to pass to kernel " + m_name +
                                 " the memory object at index: " + place());
    ++m_next;
}

void CommandEncoder::addNext(std::nullptr_t) {
    // OpenCL takes a null value with the size of a memory object as a null buffer.
    addBytes(nullptr, sizeof(cl_mem));
}

void CommandEncoder::addBytes(const void* bytes, std::size_t length) {
    // OpenCL copies the bytes during this call, so the value may be a temporary of the caller.
    if (const cl_int status = clSetKernelArg(m_kernel, m_next, length, bytes); status != CL_SUCCESS)
        throw std::runtime_error("Unable to pass to kernel " + m_name + " bytes at index: " + place() +
                                 ", error code: " + std::to_string(status));
    ++m_next;
}

Size Command::get_max_texture_size(TextureDesc::Type type) const {
    const auto limit = [this](cl_device_info what) {
        std::size_t value = 0;
        if (clGetDeviceInfo(m_context.device, what, sizeof value, &value, nullptr) != CL_SUCCESS)
            throw std::runtime_error("Unable to get OpenCL context");
        return value;
    };
    if (type == TextureDesc::Texture3D)
        return {limit(CL_DEVICE_IMAGE3D_MAX_WIDTH), limit(CL_DEVICE_IMAGE3D_MAX_HEIGHT),
                limit(CL_DEVICE_IMAGE3D_MAX_DEPTH)};
    return {limit(CL_DEVICE_IMAGE2D_MAX_WIDTH), limit(CL_DEVICE_IMAGE2D_MAX_HEIGHT)};
}

TexturePointer Command::make_texture(std::size_t width, std::size_t height, std::size_t depth) const {
    return TextureHolder::Make(get_command_queue(), TextureDesc::rgba(width, height, depth));
}

Function::Function(CommandQueue queue, std::string kernel_name, bool wait_until_completed,
                   std::string library_path)
    : Command(queue, wait_until_completed)
    , m_name(std::move(kernel_name))
    , m_libraryPath(std::move(library_path))
    , m_kernel(opencl::findKernel(context(), m_name, m_libraryPath))
    , m_wantsTexels(m_libraryPath.empty() && context().reachesTexels()) {}

std::size_t Function::get_block_max_size() const {
    // If the query fails the size stays 1, which leads to groups of a single item.
    std::size_t size = 1;
    clGetKernelWorkGroupInfo(m_kernel, context().device, CL_KERNEL_WORK_GROUP_SIZE, sizeof size, &size,
                             nullptr);
    return size;
}

ComputeSize Function::ask_compute_size(const Size& size) const {
    // The limit comes from a virtual method, so a derived class that lowers it also changes the
    // layout of its launches.
    return computeSize(get_block_max_size(), size);
}

ComputeSize computeSize(std::size_t blockMaxSize, const Size& size) {
    // The block never exceeds the limit: 256 gives 16 x 16, 1024 gives 64 x 16, 4096 gives 128 x
    // 32, and 100 gives 16 x 6. Below 16 the block is a single row.
    const std::size_t width = blockMaxSize <= 256    ? 16
                              : blockMaxSize <= 1024 ? blockMaxSize / 16
                                                     : blockMaxSize / 32;
    const std::size_t height = blockMaxSize <= 256 ? blockMaxSize / 16 : blockMaxSize <= 1024 ? 16 : 32;
    const Size block =
        blockMaxSize < 16 ? Size(std::max<std::size_t>(blockMaxSize, 1), 1) : Size(width, height);
    // Rounds up to whole groups: a width of 1000 in blocks of 16 makes 63 columns, so the grid is
    // 1008 wide. Depth isn't grouped, since the block has depth 1.
    const std::size_t columns = (size.width + block.width - 1) / block.width;
    const std::size_t rows = (size.height + block.height - 1) / block.height;
    return {{columns * block.width, rows * block.height, size.depth}, block, columns * rows};
}

void Function::execute(const std::function<Size(CommandEncoder&)>& encode) {
    CommandEncoder encoder(m_kernel, m_name, m_wantsTexels);
    // The callback has bound the arguments by now, so the other overload gets an empty function
    // and goes straight to the launch.
    execute(ask_compute_size(encode(encoder)), {});
}

void Function::execute(const ComputeSize& layout, const std::function<void(CommandEncoder&)>& encode) {
    if (encode) {
        CommandEncoder encoder(m_kernel, m_name, m_wantsTexels);
        encode(encoder);
    }
    const std::size_t grid[] = {layout.grid.width, layout.grid.height, layout.grid.depth};
    const std::size_t block[] = {layout.block.width, layout.block.height, layout.block.depth};
    cl_uint dimensions = 3;
    // Drops trailing axes of one item: 1008 x 608 x 1 runs with two dimensions. An axis in the
    // middle stays if a later one is needed.
    while (dimensions > 1 && grid[dimensions - 1] == 1 && block[dimensions - 1] == 1)
        --dimensions;

    // Stays null unless the caller wants to wait, which is how the end of this method knows
    // whether it has to.
    cl_event event = nullptr;
    const auto enqueue = [&] {
        return clEnqueueNDRangeKernel(get_command_queue(), m_kernel, dimensions, nullptr, grid, block, 0,
                                      nullptr, get_wait_completed() ? &event : nullptr);
    };
    // One record serves all Function objects, because several of them can run the same kernel. It
    // is never destroyed, so it stays usable while the process exits.
    static auto& widestRuns = *new WidestRuns;
    const auto start = [&] {
        return context().isCpu() ? widestRuns.run(get_command_queue(), m_name, layout, enqueue) : enqueue();
    };
    cl_int status = start();
    if (status == CL_MEM_OBJECT_ALLOCATION_FAILURE) {
        // Some drivers give buffers and images their memory only when a kernel uses them.
        opencl::make_room(get_command_queue());
        status = start();
    }
    // A second failure for lack of memory gets its own exception type, so callers can tell it from
    // other errors.
    if (status == CL_MEM_OBJECT_ALLOCATION_FAILURE)
        throw texture::memory_exception("Device memory could not be allocated for kernel: " + m_name);
    if (status != CL_SUCCESS)
        throw std::runtime_error("Unable to enqueue kernel: " + m_name +
                                 " error code: " + std::to_string(status));
    if (!event)
        return;
    status = clWaitForEvents(1, &event);
    // Released before the status is examined, so the event doesn't leak when the wait failed.
    clReleaseEvent(event);
    if (status != CL_SUCCESS)
        throw std::runtime_error("Unable to waiting execution of kernel: " + m_name +
                                 " error code: " + std::to_string(status));
}

void Kernel::process(const TexturePointer& source, const TexturePointer& destination) {
    // Both textures stay set after the run, so a later process() without arguments uses them
    // again.
    set_source(source);
    set_destination(destination);
    process();
}

void Kernel::process() {
    execute([this](CommandEncoder& encoder) {
        // A missing texture is skipped, not bound as null, so the arguments after it move up. The
        // kernel's parameters must fit the textures that are set.
        if (m_source)
            encoder.add(m_source);
        if (m_destination)
            encoder.add(m_destination);
        setup(encoder);
        // The destination decides the size when there is one, so a kernel that scales runs once
        // for each texel it writes.
        return m_destination ? Size(m_destination) : m_source ? Size(m_source) : get_encoder_size();
    });
}

Size Kernel::get_encoder_size() const {
    // Reached only when neither texture is set; a kernel that runs that way must override this.
    throw std::runtime_error("get_encoder_size must be defined for kernel: " + get_name());
}

} // namespace orvitone
