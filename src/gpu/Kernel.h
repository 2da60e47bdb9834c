#pragma once

#include "gpu/Math.h"
#include "gpu/Texture.h"
#include "gpu/ViewPortHolder.h"

#include <functional>
#include <type_traits>

namespace orvitone {

/// Binds the arguments of one kernel in their order; values take the layout of OpenCL C.
class CommandEncoder {
public:
    /// How many work items a launch needs along each axis.
    struct Size {
        Size(std::size_t w, std::size_t h, std::size_t d = 1)
            : width(w)
            , height(h)
            , depth(d) {}
        explicit Size(const TexturePointer& texture);

        std::size_t width, height, depth;
    };
    /// How a launch is laid out: `grid` work items in groups of `block`.
    struct ComputeSize {
        Size grid;
        Size block;
        std::size_t threads_in_grid; ///< work groups along x times those along y
    };

    /// Some kernels reach the texels of 2D images in the device's memory.
    CommandEncoder(cl_kernel kernel, std::string name, bool wants_texels)
        : m_kernel(kernel)
        , m_name(std::move(name))
        , m_wantsTexels(wants_texels) {}

    template <class... Arguments>
    void add(const Arguments&... arguments) {
        (addNext(arguments), ...);
    }

private:
    void addNext(const TexturePointer& texture);
    void addNext(const MemoryPointer& buffer);
    void addNext(std::nullptr_t); ///< for a buffer that the kernel knows to be optional
    void addNext(bool value) { addNext(static_cast<int>(value)); }
    void addNext(math::float3 value) { addNext(math::float4{value.x, value.y, value.z, 0}); }

    /// Numbers, enumerations, and records that the kernel declares with the same layout. What stands for
    /// several arguments adds them itself.
    template <class T>
    requires(!std::is_pointer_v<T>) void addNext(const T& value) {
        if constexpr (requires { value.addTo(*this); }) {
            value.addTo(*this);
        } else {
            static_assert(std::is_trivially_copyable_v<T>);
            static_assert(!std::is_arithmetic_v<T> || sizeof(T) <= 4, "kernels take floats and ints");
            addBytes(&value, sizeof value);
        }
    }
    void addBytes(const void* bytes, std::size_t length);
    /// Of the next argument among those that were added by callers.
    std::string place() const { return std::to_string(m_next - m_texels); }

    cl_kernel m_kernel;
    std::string m_name;
    bool m_wantsTexels;
    unsigned m_next = 0;   ///< the position of the next argument
    unsigned m_texels = 0; ///< records that were added along with images
};

/// What runs on one command queue. One thread uses it at a time.
class Command {
public:
    explicit Command(CommandQueue queue, bool wait_until_completed = false)
        : m_context(queue)
        , m_wait(wait_until_completed) {}
    virtual ~Command() = default;
    Command(const Command&) = delete;
    Command& operator=(const Command&) = delete;

    CommandQueue get_command_queue() const { return m_context.queue; }

    /// Whether a launch returns only when the kernel has finished.
    bool get_wait_completed() const { return m_wait; }
    void set_wait_completed(bool wait) { m_wait = wait; }

    CommandEncoder::Size get_max_texture_size(TextureDesc::Type type) const;
    TexturePointer make_texture(std::size_t width, std::size_t height, std::size_t depth = 1) const;

protected:
    const opencl::Context& context() const { return m_context; }

private:
    opencl::Context m_context;
    bool m_wait;
};

/// One kernel function of the library. Without a library path that is the program's own one.
class Function : public Command {
public:
    /// Throws when the library can't be built or has no such kernel.
    Function(CommandQueue queue, std::string kernel_name, bool wait_until_completed = false,
             std::string library_path = {});

    const std::string& get_name() const { return m_name; }
    const std::string& get_library_path() const { return m_libraryPath; }

    /// The callback binds the arguments and answers for how many items the kernel runs.
    void execute(const std::function<CommandEncoder::Size(CommandEncoder&)>& encode);
    void execute(const CommandEncoder::ComputeSize& layout,
                 const std::function<void(CommandEncoder&)>& encode);

    /// Runs the kernel for so many items with these arguments.
    template <class... Arguments>
    void run(const CommandEncoder::Size& size, const Arguments&... arguments) {
        execute([&](CommandEncoder& encoder) {
            encoder.add(arguments...);
            return size;
        });
    }

    virtual std::size_t get_block_max_size() const;
    CommandEncoder::ComputeSize ask_compute_size(const CommandEncoder::Size& size) const;

private:
    std::string m_name;
    std::string m_libraryPath;
    cl_kernel m_kernel;
    bool m_wantsTexels;
};

/// A function that the library has in two versions: for one texel an item, and, with 16 after its name, for
/// sixteen in a row, which CPU devices run faster on texels in memory.
class WideFunction : public Function {
public:
    WideFunction(CommandQueue queue, const std::string& kernel_name, bool wait_until_completed = false)
        : Function(queue, kernel_name + (opencl::Context(queue).reachesTexels() ? "16" : ""),
                   wait_until_completed)
        , m_texels(context().reachesTexels() ? 16 : 1) {}

    /// The size is that of the destination.
    template <class... Arguments>
    void run(const CommandEncoder::Size& size, const Arguments&... arguments) {
        Function::run({(size.width + m_texels - 1) / m_texels, size.height, size.depth}, arguments...);
    }

    /// CPU devices keep the variables of a whole group on the stack, which these kernels would overflow.
    std::size_t get_block_max_size() const override {
        return std::min<std::size_t>(Function::get_block_max_size(), 256);
    }

private:
    std::size_t m_texels;
};

/// The layout for kernels of which a device runs at most `blockMaxSize` items in a group. Whole groups: the
/// kernel drops the items outside its destination.
CommandEncoder::ComputeSize computeSize(std::size_t blockMaxSize, const CommandEncoder::Size& size);

/// A function that makes a destination texture of a source texture, one item for each texel.
class Kernel : public Function {
public:
    Kernel(CommandQueue queue, std::string kernel_name, TexturePointer source = {},
           TexturePointer destination = {}, bool wait_until_completed = false, std::string library_path = {})
        : Function(queue, std::move(kernel_name), wait_until_completed, std::move(library_path))
        , m_source(std::move(source))
        , m_destination(std::move(destination)) {}

    /// Chains run kernels in place: the source may be the destination.
    void process(const TexturePointer& source, const TexturePointer& destination);
    virtual void process();

    const TexturePointer& get_source() const { return m_source; }
    const TexturePointer& get_destination() const { return m_destination; }
    virtual void set_source(const TexturePointer& texture) { m_source = texture; }
    virtual void set_destination(const TexturePointer& texture) { m_destination = texture; }

    /// The part of the full image that the source shows; empty for all of it.
    const std::shared_ptr<const ViewPortHolder>& get_viewport() const { return m_viewport; }
    void set_viewport(std::shared_ptr<const ViewPortHolder> viewport) { m_viewport = std::move(viewport); }

protected:
    /// Adds the arguments after the textures.
    virtual void setup(CommandEncoder&) {}
    /// The size of the launch when there is no texture.
    virtual CommandEncoder::Size get_encoder_size() const;

private:
    TexturePointer m_source;
    TexturePointer m_destination;
    std::shared_ptr<const ViewPortHolder> m_viewport;
};

/// Copies a texture; into another size by bilinear interpolation.
class PassKernel : public Kernel {
public:
    PassKernel(CommandQueue queue, TexturePointer source = {}, TexturePointer destination = {},
               bool wait_until_completed = false, std::string library_path = {})
        : Kernel(queue, "kernel_orvitone_pass", std::move(source), std::move(destination),
                 wait_until_completed, std::move(library_path)) {}
};

} // namespace orvitone
