/*
 * Makes colour tables that change nothing by running a kernel over a new texture, and converts
 * tables from one kind to another. A conversion first brings a Hald image into a cube, then makes
 * an identity table of the wanted kind and size, and runs the kernel for that pair of kinds with
 * the identity, a new table and the source. Identity tables may still be in work when their
 * constructors return, unless told to wait. A cube for kernels to read can come with a copy of its
 * entries in a buffer.
 */
#include "gpu/CLut.h"

#include <cmath>
#include <stdexcept>

namespace orvitone {
namespace {

// `tiles` is empty for curves and cubes; the square of tiles passes its number of tiles on a side
// as the last argument.
template <class... Tiles>
TexturePointer makeIdentity(CommandQueue queue, const TextureDesc& desc, const char* kernel,
                            bool wait_until_completed, const std::string& library_path, Tiles... tiles) {
    TexturePointer texture = TextureHolder::Make(queue, desc);
    const math::float2 scaleAndOffset = {1, 0};
    Function(queue, kernel, wait_until_completed, library_path)
        .run(CommandEncoder::Size(texture), texture, scaleAndOffset, tiles...);
    return texture;
}

TexturePointer makeTiledIdentity(CommandQueue queue, std::size_t size, bool wait_until_completed,
                                 const std::string& library_path, TextureDesc::PixelFormat format) {
    // For 64 levels there are 8 by 8 tiles of 64 by 64 texels, so the edge is 8 * 8 * 8 = 512.
    const auto tiles = static_cast<unsigned>(std::sqrt(static_cast<float>(size)));
    const std::size_t edge = std::size_t{tiles} * tiles * tiles;
    return makeIdentity(queue, TextureDesc::rgba(edge, edge, 1, format), "kernel_make2DLut",
                        wait_until_completed, library_path, tiles);
}

/// The texels of a Hald image are in the order of a cube.
TexturePointer haldToCube(CommandQueue queue, const CLut& lut) {
    std::vector<std::byte> texels;
    if (const Error error = lut.get_texture()->get_contents(texels))
        throw std::runtime_error(error.message());
    const std::size_t size = lut.get_lut_size();
    const TextureDesc cube = TextureDesc::rgba(size, size, size);
    // `Make` gets a bare pointer without a length, so data that is too short must stop here.
    // Texels beyond the cube are ignored.
    if (texels.size() < cube.length())
        throw std::runtime_error("Hald image is too small for its table");
    return TextureHolder::Make(queue, cube, texels.data());
}

CLut makeIdentityOf(CLut::Type type, CommandQueue queue, std::size_t size) {
    switch (type) {
    case CLut::lut_1d:
        return CLut1DIdentity(queue, size);
    case CLut::lut_2d:
        return CLut2DIdentity(queue, size);
    default:
        return CLut3DIdentity(queue, size);
    }
}

CLut convert(CommandQueue queue, const CLut& lut, CLut::Type to, std::size_t size,
             const std::string& library_path) {
    // The row is the kind of the source, the column that of the result, both in the order of
    // `CLut::Type`. From a cube to curves it is `kernels[2][0]`; a Hald image uses the row of the
    // cube, which it has become by then.
    static constexpr const char* kernels[3][3] = {
        {"kernel_resample1DLut_to_1DLut", "kernel_convert1DLut_to_2DLut", "kernel_convert1DLut_to_3DLut"},
        {"kernel_convert2DLut_to_1DLut", "kernel_resample2DLut_to_2DLut", "kernel_convert2DLut_to_3DLut"},
        {"kernel_convert3DLut_to_1DLut", "kernel_convert3DLut_to_2DLut", "kernel_resample3DLut_to_3DLut"}};
    const bool isHald = lut.get_lut_type() == CLut::lut_hald;
    const TexturePointer source = isHald ? haldToCube(queue, lut) : lut.get_texture();
    const char* kernel = kernels[isHald ? CLut::lut_3d : lut.get_lut_type()][to];

    const CLut identity = makeIdentityOf(to, queue, size ? size : lut.get_lut_size());
    const TexturePointer& colors = identity.get_texture();
    const TexturePointer table = TextureHolder::Make(queue, colors->get_desc());
    // Other queues may use the table as soon as it is there.
    Function(queue, kernel, true, library_path).run(CommandEncoder::Size(table), colors, table, source);
    return {table, identity.get_lut_size(), to};
}

} // namespace

CLut1DIdentity::CLut1DIdentity(CommandQueue queue, std::size_t size, bool wait_until_completed,
                               const std::string& library_path)
    : CLut(makeIdentity(queue, TextureDesc::rgba(size, 1), "kernel_make1DLut", wait_until_completed,
                        library_path),
           size, lut_1d) {}

CLut2DIdentity::CLut2DIdentity(CommandQueue queue, std::size_t size, bool wait_until_completed,
                               const std::string& library_path, TextureDesc::PixelFormat format)
    : CLut(makeTiledIdentity(queue, size, wait_until_completed, library_path, format), size, lut_2d) {}

CLut3DIdentity::CLut3DIdentity(CommandQueue queue, std::size_t size, bool wait_until_completed,
                               const std::string& library_path, TextureDesc::PixelFormat format)
    : CLut(makeIdentity(queue, TextureDesc::rgba(size, size, size, format), "kernel_make3DLut",
                        wait_until_completed, library_path),
           size, lut_3d) {}

CLutTransform::CLutTransform(CommandQueue queue, const CLut& lut, Type to, std::size_t size,
                             const std::string& library_path)
    : CLut(convert(queue, lut, to, size, library_path)) {}

CLutSquareInput::operator CLut() const {
    const std::size_t width = get_texture() ? get_texture()->get_width() : 0;
    // The reverse of `makeTiledIdentity`: a width of 512 gives 8 tiles a side and 64 levels.
    // Rounding matters, since a cube root just below 8 would be cut to 7. Without a texture the
    // size is 0.
    const auto tiles = static_cast<std::size_t>(std::lround(std::cbrt(static_cast<float>(width))));
    return {get_texture(), tiles * tiles, CLut::lut_2d};
}

Lut3D::Lut3D(TexturePointer cube)
    : texture(std::move(cube)) {
    if (!opencl::Context(texture->get_command_queue()).reachesTexels() ||
        texture->get_desc().pixel_format != TextureDesc::Float)
        return;
    // Copied once, here: later changes of the texture don't reach the buffer.
    entries = MemoryHolder::Make(texture->get_command_queue(), nullptr, texture->get_length());
    if (const Error error = texture->copy_to_device(entries->get_memory()))
        throw std::runtime_error(error.message());
}

// Both ways add two arguments, so that those after them keep their places in the kernel.
void Lut3D::addTo(CommandEncoder& encoder) const {
    if (entries)
        encoder.add(texture, entries);
    else
        encoder.add(texture, nullptr);
}

} // namespace orvitone
