/*
 * Moves RGBA pixels between host memory, OpenCL buffers, image files and textures. Rgba2Texture
 * and RgbaFromTexture copy directly where the layout allows it and otherwise run their kernel on a
 * buffer. For files, decode_image lets OpenCV decode, toRgba brings the result to four float
 * channels, and a last conversion gives the wanted format, which TextureInput::load uploads.
 * decode_image and load turn exceptions into an Error, while the first two classes let them
 * through.
 */
#include "gpu/Transfer.h"

#include <opencv2/core.hpp>
#include <opencv2/imgcodecs.hpp>
#include <stdexcept>

namespace orvitone {

Rgba2Texture::Rgba2Texture(CommandQueue queue, const void* buffer, std::size_t width, std::size_t height,
                           bool is_device_buffer, bool is_half_float, std::string kernel_name,
                           bool wait_until_completed, std::string library_path)
    : Function(queue, std::move(kernel_name), wait_until_completed, std::move(library_path))
    , m_isHalfFloat(is_half_float) {
    set(buffer, width, height, is_device_buffer);
}

void Rgba2Texture::set(const void* buffer, std::size_t width, std::size_t height, bool is_device_buffer) {
    // Keeps the texture of an earlier call, if there is one.
    if (!buffer)
        return;
    TextureDesc desc = TextureDesc::rgba(width, height);
    // Otherwise an image one row high would become a 1D texture.
    desc.type = TextureDesc::Texture2D;
    // Floats for the default kernel already lie as a Float texture needs them, so they become its
    // first contents and no kernel runs.
    if (!m_isHalfFloat && get_name() == "kernel_buffer_to_texture") {
        m_texture = TextureHolder::Make(get_command_queue(), desc, buffer, is_device_buffer);
        return;
    }
    const MemoryPointer staging =
        is_device_buffer
            ? MemoryHolder::Make(get_command_queue(), static_cast<cl_mem>(const_cast<void*>(buffer)))
            : MemoryHolder::Make(get_command_queue(), buffer, desc.length());
    // Set only now, because the staging length above counts Float texels, 16 bytes a pixel, even
    // when the texture is to hold half floats.
    desc.pixel_format = m_isHalfFloat ? TextureDesc::HalfFloat : TextureDesc::Float;
    m_texture = TextureHolder::Make(get_command_queue(), desc);
    run(CommandEncoder::Size(m_texture), staging, m_texture);
}

RgbaFromTexture::RgbaFromTexture(CommandQueue queue, void* buffer, const TexturePointer& texture,
                                 bool is_device_buffer, bool is_half_float, std::string kernel_name,
                                 bool wait_until_completed, std::string library_path)
    : Function(queue, std::move(kernel_name), wait_until_completed, std::move(library_path)) {
    // Only device buffers go through the kernel. For host memory the kernel name and is_half_float
    // have no effect: the texels arrive in the texture's own format.
    if (is_device_buffer && (is_half_float || get_name() != "kernel_texture_to_buffer")) {
        run(CommandEncoder::Size(texture), texture, MemoryHolder::Make(queue, static_cast<cl_mem>(buffer)));
        return;
    }
    // The length passed is the texture's own, so get_contents can't notice a buffer that is too
    // small; the caller must provide the room.
    const Error error = is_device_buffer ? texture->copy_to_device(static_cast<cl_mem>(buffer))
                                         : texture->get_contents(buffer, texture->get_length());
    if (error)
        throw std::runtime_error(error.message());
}

namespace {

/// The value of full brightness, and the largest one that an element of this depth holds.
struct DepthFacts {
    double full;
    double largest;
};
// For unsigned depths full is one more than the largest value, so scaling between them is by a
// power of two. Floating-point depths fall to the default, where 1 is full.
DepthFacts factsOf(int depth) {
    switch (depth) {
    case CV_8U:
        return {0x100, 0xFF};
    case CV_8S:
        return {0x100, 0x7F};
    case CV_16U:
        return {0x10000, 0xFFFF};
    case CV_32S:
        return {0x1000000, 0x7FFFFFFF};
    default:
        return {1, 1};
    }
}

Error unsupported(const char* what) {
    return {ErrorCode::notSupported, make_error_message("%s is not supported", what)};
}

/// Floats with four channels, in which `full` is full brightness.
std::expected<cv::Mat, Error> toRgba(const cv::Mat& image, double full) {
    // factsOf has no case for CV_16S and would treat it as floating point.
    if (image.depth() == CV_16S)
        return std::unexpected(unsupported("Image pixel depth"));
    const DepthFacts facts = factsOf(image.depth());
    cv::Mat scaled;
    // From 8 to 16 bits the factor is 65536 / 256 = 256, so 255 becomes 65280; from 8 bits to
    // floats it is 1 / 256.
    image.convertTo(scaled, CV_32F, full / facts.full);
    std::vector<cv::Mat> planes;
    cv::split(scaled, planes);

    // Alpha for images without one is the source's largest value, scaled like the colours: 255 /
    // 256 for 8 bits to floats, the same as white.
    const cv::Mat opaque(image.size(), CV_32F, cv::Scalar(facts.largest * full / facts.full));
    switch (planes.size()) {
    case 1:
        planes = {planes[0], planes[0], planes[0], opaque};
        break;
    case 3:
        // OpenCV decodes colours as blue, green, red, so the first and third planes change places.
        planes = {planes[2], planes[1], planes[0], opaque};
        break;
    case 4:
        std::swap(planes[0], planes[2]);
        break;
    default:
        return std::unexpected(unsupported("Image channels depth"));
    }
    cv::Mat rgba;
    cv::merge(planes, rgba);
    return rgba;
}

} // namespace

std::expected<DecodedImage, Error> decode_image(std::string_view file, TextureDesc::PixelFormat format) {
    try {
        const cv::Mat bytes(1, static_cast<int>(file.size()), CV_8U, const_cast<char*>(file.data()));
        // IMREAD_UNCHANGED keeps the file's own depth and alpha, which toRgba needs to choose the
        // scale and the planes.
        const cv::Mat image = file.empty() ? cv::Mat() : cv::imdecode(bytes, cv::IMREAD_UNCHANGED);
        if (image.empty())
            return std::unexpected(Error(ErrorCode::failed, "Image could not be decoded"));

        const int depth = format == TextureDesc::UInt8       ? CV_8U
                          : format == TextureDesc::UInt16    ? CV_16U
                          : format == TextureDesc::HalfFloat ? CV_16F
                                                             : CV_32F;
        const auto rgba = toRgba(image, factsOf(depth).full);
        if (!rgba)
            return std::unexpected(rgba.error());

        DecodedImage decoded;
        decoded.width = static_cast<std::size_t>(rgba->cols);
        decoded.height = static_cast<std::size_t>(rgba->rows);
        decoded.pixels.resize(rgba->total() * 4 * CV_ELEM_SIZE1(depth));
        // The temporary Mat lies over decoded.pixels, so convertTo writes straight into the
        // vector, whose size must be set before. Integer depths are rounded and clamped: a float
        // of 1 scales to 256 for 8 bits and is stored as 255.
        rgba->convertTo(cv::Mat(rgba->size(), CV_MAKETYPE(depth, 4), decoded.pixels.data()), depth);
        return decoded;
    } catch (const std::exception& error) {
        return std::unexpected(Error(ErrorCode::failed, error.what()));
    }
}

Error TextureInput::load(std::span<const std::byte> pixels, const TextureDesc& desc) {
    // Make receives a bare pointer, so this is the last place where the size can be checked.
    if (pixels.size() < desc.length())
        return {ErrorCode::invalidArgument, "Texture length greater then buffer length"};
    try {
        // Assigned only after Make has returned, so an exception leaves the earlier texture in
        // place.
        m_texture = TextureHolder::Make(m_queue, desc, pixels.data());
        return {};
    } catch (const std::exception& error) {
        return {ErrorCode::failed, error.what()};
    }
}

Error TextureInput::load_image(std::string_view file) {
    const auto image = decode_image(file, m_format);
    // decode_image was given the same format, so its bytes have just the length that load asks
    // for.
    return image ? load(std::as_bytes(std::span(image->pixels)),
                        TextureDesc::rgba(image->width, image->height, 1, m_format))
                 : image.error();
}

Error TextureInput::load_pixels(std::span<const float> pixels, std::size_t width, std::size_t height,
                                std::size_t depth) {
    // rgba makes this a 3D texture once the depth is 2 or more.
    return load(std::as_bytes(pixels), TextureDesc::rgba(width, height, depth, m_format));
}

} // namespace orvitone
