/*
 * Creates OpenCL images and moves texels in and out of them by copying, mapping or sharing memory.
 * Make leads to the constructor, which translates a TextureDesc into OpenCL's terms, gets memory
 * from opencl::allocate and, for a source on the device, queues a copy into it. View lays an image
 * over memory that already exists. Crop, Flip and Rotate90 work out the new size and leave the
 * pixels to a kernel on the source's queue. Make reports failure by throwing, while reading,
 * copying out and mapping return an Error.
 */
#include "gpu/Texture.h"

#include "gpu/Kernel.h"

#include <QScopeGuard>
#include <cmath>
#include <stdexcept>

namespace orvitone {
namespace {

struct FormatFacts {
    cl_channel_type type;
    std::size_t bytes;
};
// Indexed by TextureDesc::PixelFormat, so the order must follow the values of that enum. The bytes
// are those of one channel.
constexpr FormatFacts formats[] = {
    {CL_HALF_FLOAT, 2}, {CL_FLOAT, 4}, {CL_UNSIGNED_INT8, 1}, {CL_UNSIGNED_INT16, 2}, {CL_UNSIGNED_INT32, 4}};
// Indexed by TextureDesc::Type, in the order of its values.
constexpr cl_mem_object_type imageTypes[] = {CL_MEM_OBJECT_IMAGE1D, CL_MEM_OBJECT_IMAGE2D,
                                             CL_MEM_OBJECT_IMAGE3D};

constexpr std::size_t origin[3] = {};

struct Region {
    explicit Region(const TextureDesc& desc)
        : size{desc.width, desc.height, desc.depth} {}
    std::size_t size[3];
};

void checkCreation(cl_int status) {
    if (status != CL_SUCCESS)
        throw std::runtime_error("Unable to create texture: " + std::to_string(status));
}

cl_image_format formatOf(const TextureDesc& desc) {
    return {CL_RGBA, formats[desc.pixel_format].type};
}

cl_image_desc imageOf(const TextureDesc& desc) {
    cl_image_desc image{};
    image.image_type = imageTypes[desc.type];
    image.image_width = desc.width;
    image.image_height = desc.height;
    image.image_depth = desc.depth;
    return image;
}

/// Where a CPU device keeps the contents; null on others.
void* hostAddress(cl_mem memory) {
    // Stays null if the query fails, so a failure looks like memory without a host address.
    void* address = nullptr;
    clGetMemObjectInfo(memory, CL_MEM_HOST_PTR, sizeof address, &address, nullptr);
    return address;
}

/// A new texture that a kernel fills from the source.
template <class... Arguments>
TexturePointer rearranged(const TexturePointer& source, TextureDesc desc,
                          std::optional<TextureDesc::PixelFormat> format, const std::string& kernel,
                          const Arguments&... arguments) {
    desc.pixel_format = format.value_or(desc.pixel_format);
    Function function(source->get_command_queue(), kernel);
    TexturePointer destination = TextureHolder::Make(source->get_command_queue(), desc);
    // The work size is that of the destination, which differs from the source after a crop or a
    // quarter turn.
    function.run(CommandEncoder::Size(destination), source, destination, arguments...);
    return destination;
}

} // namespace

TextureDesc TextureDesc::rgba(std::size_t width, std::size_t height, std::size_t depth, PixelFormat format) {
    TextureDesc desc;
    desc.width = width;
    desc.height = height;
    desc.depth = depth;
    desc.pixel_format = format;
    // Depth decides before height: 64×1×1 is 1D, 64×64×1 is 2D and 64×64×2 is 3D. Whoever needs a
    // picture one row high to be 2D must set the type afterwards.
    desc.type = depth >= 2 ? Texture3D : height != 1 ? Texture2D : Texture1D;
    return desc;
}

TextureDesc TextureDesc::scratch(int width, int height) {
    TextureDesc desc;
    desc.width = static_cast<std::size_t>(width);
    desc.height = static_cast<std::size_t>(height);
    desc.mem_flags = DeviceOnly;
    return desc;
}

std::size_t TextureDesc::length() const {
    // A HalfFloat picture of 1920×1080 takes 1920 · 1080 · 1 · 4 · 2 = 16,588,800 bytes.
    return width * height * depth * channels * formats[pixel_format].bytes;
}

bool TextureDesc::operator==(const TextureDesc& other) const {
    const auto facts = [](const TextureDesc& desc) {
        return std::tie(desc.width, desc.height, desc.depth, desc.channels, desc.pixel_format, desc.type,
                        desc.mem_flags);
    };
    return facts(*this) == facts(other);
}

TextureHolder::TextureHolder(CommandQueue queue, const TextureDesc& desc, const void* memory,
                             bool is_device_buffer)
    : m_queue(queue)
    , m_desc(desc) {
    const cl_image_format format = formatOf(desc);
    const cl_image_desc image = imageOf(desc);

    // Only the access bits are kept for OpenCL; DeviceOnly reaches allocate as an argument of its
    // own.
    cl_mem_flags flags = static_cast<cl_mem_flags>(desc.mem_flags & (ReadWrite | WriteOnly | ReadOnly));
    if (shared_memory_enabled)
        flags |= CL_MEM_ALLOC_HOST_PTR;

    // Starts as a failure, so that checkCreation throws even if allocate returns nothing without
    // having called create.
    cl_int status = CL_MEM_OBJECT_ALLOCATION_FAILURE;
    const auto create = [&](cl_mem_flags all, void* host) {
        return clCreateImage(opencl::Context(queue).context, all, &format, &image, host, &status);
    };
    m_memory = opencl::allocate(
        {queue, flags, desc.length(), format.image_channel_data_type, {desc.width, desc.height, desc.depth}},
        is_device_buffer ? nullptr : memory, desc.mem_flags & DeviceOnly, create);
    if (!m_memory)
        checkCreation(status);
    // The pointer was a cl_mem and not a host address, so allocate got null, and the contents come
    // from a copy once the image exists.
    if (is_device_buffer)
        copyFrom(static_cast<cl_mem>(const_cast<void*>(memory)));
}

// Asks the object for its type, because images and buffers need different copy calls. An image
// must have the same format as this texture; a buffer is read from its first byte as rows without
// gaps. The copy is only queued here.
void TextureHolder::copyFrom(cl_mem memory) {
    const Region region(m_desc);
    cl_mem_object_type type = 0;
    checkCreation(clGetMemObjectInfo(memory, CL_MEM_TYPE, sizeof type, &type, nullptr));
    if (type == CL_MEM_OBJECT_IMAGE2D)
        checkCreation(clEnqueueCopyImage(m_queue, memory, m_memory.get(), origin, origin, region.size, 0,
                                         nullptr, nullptr));
    else if (type == CL_MEM_OBJECT_BUFFER)
        checkCreation(clEnqueueCopyBufferToImage(m_queue, memory, m_memory.get(), 0, origin, region.size, 0,
                                                 nullptr, nullptr));
    else
        throw std::runtime_error("Unable to copy image from object buffer type " + std::to_string(type));
}

TexturePointer TextureHolder::Make(CommandQueue queue, const TextureDesc& desc, const void* memory,
                                   bool is_device_buffer) {
    try {
        // make_shared can't reach the private constructor.
        return Pointer(new TextureHolder(queue, desc, memory, is_device_buffer));
    } catch (const std::runtime_error& error) {
        throw texture::memory_exception(error.what());
    } catch (...) {
        throw texture::memory_exception("Texture GPU memory allocation error");
    }
}

TexturePointer TextureHolder::View(CommandQueue queue, const TextureDesc& desc, cl_mem owner,
                                   std::size_t first) {
    const opencl::Context context(queue);
    void* const texels = hostAddress(owner);
    if (!texels || !context.reachesTexels())
        return nullptr;
    const cl_image_format format = formatOf(desc);
    const cl_image_desc image = imageOf(desc);
    // CL_MEM_USE_HOST_PTR makes the owner's texels the storage of the new image, beginning `first`
    // bytes in. The description gives no row pitch, so OpenCL takes the rows to follow each other
    // without gaps.
    opencl::Memory memory(clCreateImage(context.context, CL_MEM_READ_WRITE | CL_MEM_USE_HOST_PTR, &format,
                                        &image, static_cast<char*>(texels) + first, nullptr));
    if (!memory)
        return nullptr;
    // Kernels may still work on the view when nobody else needs the memory.
    if (clSetMemObjectDestructorCallback(
            memory.get(), [](cl_mem, void* shared) { clReleaseMemObject(static_cast<cl_mem>(shared)); },
            owner) == CL_SUCCESS)
        clRetainMemObject(owner);
    // The reference to the owner is given back when OpenCL destroys the image, which can be later
    // than the end of this holder.
    return Pointer(new TextureHolder(queue, desc, std::move(memory)));
}

// The caller must keep first + rows within the height of the texture. Asking for all rows returns
// the texture itself.
TexturePointer TextureHolder::View(const Pointer& texture, std::size_t first, std::size_t rows) {
    if (first == 0 && rows == texture->get_height())
        return texture;
    TextureDesc desc = texture->get_desc();
    // A Float texture 100 texels wide has rows of 100 · 4 · 4 = 1600 bytes, so a view from row 10
    // begins at byte 16,000.
    const std::size_t rowBytes = desc.length() / desc.height;
    desc.height = rows;
    return View(texture->get_command_queue(), desc, texture->get_memory(), first * rowBytes);
}

void* TextureHolder::host_texels() const {
    return hostAddress(m_memory.get());
}

Error TextureHolder::get_contents(void* target, std::size_t length) const {
    if (length < get_length())
        return {ErrorCode::invalidArgument, "Texture length greater then buffer length"};
    // CL_TRUE blocks until the target is filled. A row pitch of 0 packs the rows, which is why
    // get_length() bytes are enough.
    if (clEnqueueReadImage(m_queue, m_memory.get(), CL_TRUE, origin, Region(m_desc).size, 0, 0, target, 0,
                           nullptr, nullptr) != CL_SUCCESS)
        return {ErrorCode::failed, "Texture could not be read"};
    return {};
}

Error TextureHolder::copy_to_device(cl_mem buffer) const {
    if (!buffer)
        return {ErrorCode::invalidArgument, "Target buffer is undefined"};
    // Success means that the copy was queued, not that the buffer already holds the texels.
    if (clEnqueueCopyImageToBuffer(m_queue, m_memory.get(), buffer, origin, Region(m_desc).size, 0, 0,
                                   nullptr, nullptr) != CL_SUCCESS)
        return {ErrorCode::failed, "Texture could not be copied to device"};
    return {};
}

Error TextureHolder::map(cl_map_flags access, const HostWork& work) const {
    std::size_t rowPitch = 0;
    cl_int status = CL_SUCCESS;
    // The row pitch comes from OpenCL and may exceed the bytes of a row, so the work must step by
    // it. The slice pitch is null, which OpenCL doesn't accept for 3D images.
    void* const texels =
        clEnqueueMapImage(m_queue, m_memory.get(), CL_TRUE, access, origin, Region(m_desc).size, &rowPitch,
                          nullptr, 0, nullptr, nullptr, &status);
    if (status != CL_SUCCESS)
        return {ErrorCode::failed, "Texture could not be mapped"};
    // Unmaps even when the work throws. The pointer is valid only during the call, so the work
    // must not keep it.
    const auto unmap =
        qScopeGuard([&] { clEnqueueUnmapMemObject(m_queue, m_memory.get(), texels, 0, nullptr, nullptr); });
    work(texels, rowPitch);
    return {};
}

TexturePointer TextureHolder::Crop(const Pointer& source, float left, float right, float top, float bottom,
                                   std::optional<TextureDesc::PixelFormat> format) {
    TextureDesc desc = source->get_desc();
    const auto pixels = [](std::size_t size, float fraction) {
        // Rounds down to whole texels. With a width of 101, left 0.25 and right 0.1 cut 25 and 10
        // texels, which leaves 66.
        return static_cast<std::size_t>(static_cast<float>(size) * fraction);
    };
    const std::size_t originLeft = pixels(desc.width, left);
    const std::size_t originTop = pixels(desc.height, top);
    const std::size_t cutX = originLeft + pixels(desc.width, right);
    const std::size_t cutY = originTop + pixels(desc.height, bottom);
    // Must come before the subtractions: the sizes are unsigned and would wrap to huge values.
    if (cutX >= desc.width || cutY >= desc.height)
        return nullptr;
    desc.width -= cutX;
    desc.height -= cutY;
    return rearranged(source, desc, format, "kernel_crop", static_cast<int>(originLeft),
                      static_cast<int>(originTop));
}

TexturePointer TextureHolder::Flip(const Pointer& source, FlipMode mode,
                                   std::optional<TextureDesc::PixelFormat> format) {
    // The modes are bits: FlipBoth is 3, so both tests hold, and FlipNone is 0, which makes a
    // plain copy.
    return rearranged(source, source->get_desc(), format, "kernel_flip", (mode & FlipHorizontal) != 0,
                      (mode & FlipVertical) != 0);
}

TexturePointer TextureHolder::Rotate90(const Pointer& source, Rotate90Mode mode,
                                       std::optional<TextureDesc::PixelFormat> format) {
    TextureDesc desc = source->get_desc();
    // A quarter turn either way makes 1920×1080 into 1080×1920. RotateNone keeps the size but
    // still produces a new texture.
    if (mode != RotateNone)
        std::swap(desc.width, desc.height);
    return rearranged(source, desc, format, "kernel_rotate90", mode);
}

} // namespace orvitone
