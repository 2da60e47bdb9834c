#pragma once

#include "gpu/Memory.h"

#include <functional>
#include <optional>

namespace orvitone {

struct TextureDesc {
    enum PixelFormat { HalfFloat = 0, Float = 1, UInt8 = 2, UInt16 = 3, UInt32 = 4 };
    enum Type { Texture1D = 0, Texture2D = 1, Texture3D = 2 };

    std::size_t width = 0;
    std::size_t height = 0;
    std::size_t depth = 1;
    std::size_t channels = 4; ///< always RGBA
    PixelFormat pixel_format = Float;
    Type type = Texture2D;
    int mem_flags = ReadWrite;
    std::string label; ///< for people only

    /// The type follows from the size.
    static TextureDesc rgba(std::size_t width, std::size_t height, std::size_t depth = 1,
                            PixelFormat format = Float);

    /// A picture that only kernels use.
    static TextureDesc scratch(int width, int height);

    std::size_t length() const; ///< in bytes

    /// Whatever the labels.
    bool operator==(const TextureDesc& other) const;
};

enum FlipMode { FlipNone = 0, FlipHorizontal = 1, FlipVertical = 2, FlipBoth = 3 };
enum Rotate90Mode { RotateNone = 0, RotateCounterClockwise = 1, RotateClockwise = 2 };

/// An image on the device, which every kernel reads and writes. Belongs to the queue it was made on: whatever
/// uses it runs there, in order.
class TextureHolder {
public:
    using Pointer = std::shared_ptr<TextureHolder>;

    /// With memory: its first contents, rows of RGBA texels from the host, or an OpenCL buffer or image.
    /// Without: undefined.
    static Pointer Make(CommandQueue queue, const TextureDesc& desc, const void* memory = nullptr,
                        bool is_device_buffer = false);

    /// So many rows of another texture, or texels that begin at a byte of other memory, as a texture of their
    /// own that shares the memory; null where the device can't.
    static Pointer View(const Pointer& texture, std::size_t first, std::size_t rows);
    static Pointer View(CommandQueue queue, const TextureDesc& desc, cl_mem memory, std::size_t first);

    /// Cuts away fractions of the size; empty when nothing would be left.
    static Pointer Crop(const Pointer& source, float left, float right, float top, float bottom,
                        std::optional<TextureDesc::PixelFormat> format = {});
    static Pointer Flip(const Pointer& source, FlipMode mode,
                        std::optional<TextureDesc::PixelFormat> format = {});
    static Pointer Rotate90(const Pointer& source, Rotate90Mode mode,
                            std::optional<TextureDesc::PixelFormat> format = {});

    CommandQueue get_command_queue() const { return m_queue; }
    cl_mem get_memory() const { return m_memory.get(); }
    const TextureDesc& get_desc() const { return m_desc; }
    std::size_t get_width() const { return m_desc.width; }
    std::size_t get_height() const { return m_desc.height; }
    std::size_t get_depth() const { return m_desc.depth; }
    std::size_t get_channels() const { return m_desc.channels; }
    std::size_t get_length() const { return m_desc.length(); }

    /// Wait for the kernels before them on the queue.
    Error get_contents(void* target, std::size_t length) const;
    template <class T>
    Error get_contents(std::vector<T>& values) const {
        values.resize(get_length() / sizeof(T));
        return get_contents(values.data(), get_length());
    }

    /// Doesn't wait.
    Error copy_to_device(cl_mem buffer) const;

    /// Rows of texels, so many bytes apart.
    using HostWork = std::function<void(void* texels, std::size_t rowPitch)>;
    /// Let the host work on the texels of a two-dimensional texture itself, without a copy of its own. Wait
    /// as `get_contents` does. To write means to write all.
    Error read(const HostWork& work) const { return map(CL_MAP_READ, work); }
    Error write(const HostWork& work) const { return map(CL_MAP_WRITE_INVALIDATE_REGION, work); }

    /// Where a CPU device keeps the texels; null on others.
    void* host_texels() const;

private:
    TextureHolder(CommandQueue queue, const TextureDesc& desc, const void* memory, bool is_device_buffer);
    TextureHolder(CommandQueue queue, const TextureDesc& desc, opencl::Memory memory)
        : m_queue(queue)
        , m_desc(desc)
        , m_memory(std::move(memory)) {}
    void copyFrom(cl_mem memory);
    Error map(cl_map_flags access, const HostWork& work) const;

    CommandQueue m_queue;
    TextureDesc m_desc;
    opencl::Memory m_memory;
};
using TexturePointer = TextureHolder::Pointer;

} // namespace orvitone
