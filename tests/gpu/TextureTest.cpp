/*
 * Checks textures and buffers on the device: their descriptions, copying in and out, cropping,
 * turning and the errors they report. Most pictures come from numbered(), whose red channel names
 * each texel, so the order of the values read back tells where each one went. Errors come in two
 * ways: creating an object throws, while copying returns an Error that is false on success.
 */
#include "support/Gpu.h"

using namespace orvitone;

namespace {
/// Red counts the texels from 0, row by row.
TexturePointer numbered(std::size_t width, std::size_t height) {
    return makeTexture(width, height, [width](float x, float y) {
        return Pixel{y * static_cast<float>(width) + x, 0.25f, 0.5f, 1};
    });
}
using Values = std::vector<float>;
} // namespace

TEST(Texture, DescribesItself) {
    // Four channels of 4 bytes make 1920 * 1080 * 16 = 33,177,600 bytes, and half floats need 2
    // bytes each, half of that. A height of 1 makes the texture one-dimensional, and a depth above
    // 1 three-dimensional.
    EXPECT_EQ(TextureDesc::rgba(1920, 1080).length(), 33'177'600u);
    EXPECT_EQ(TextureDesc::rgba(1920, 1080, 1, TextureDesc::HalfFloat).length(), 16'588'800u);
    EXPECT_EQ(TextureDesc::rgba(256, 1).type, TextureDesc::Texture1D);
    EXPECT_EQ(TextureDesc::rgba(64, 64, 64).type, TextureDesc::Texture3D);
    TextureDesc named = TextureDesc::rgba(4, 4);
    // The label does not count when descriptions are compared, but the memory flags do.
    named.label = "ping";
    EXPECT_EQ(named, TextureDesc::rgba(4, 4));
    named.mem_flags = DeviceOnly;
    EXPECT_NE(named, TextureDesc::rgba(4, 4));
}

TEST(Texture, ReturnsItsContents) {
    const TexturePointer texture = numbered(3, 2);
    Values values(24, -1);
    // The texture takes 3 * 2 * 16 = 96 bytes. One byte less is refused before anything is
    // written, so the -1 values stay.
    const Error error = texture->get_contents(values.data(), texture->get_length() - 1);
    EXPECT_EQ(error.code(), ErrorCode::invalidArgument);
    EXPECT_EQ(error.message(), "Texture length greater then buffer length");
    EXPECT_EQ(values, Values(24, -1));
    EXPECT_EQ(readChannel(texture), (Values{0, 1, 2, 3, 4, 5}));

    const MemoryPointer buffer = MemoryHolder::Make(testQueue(), nullptr, texture->get_length());
    EXPECT_FALSE(texture->copy_to_device(buffer->get_memory()));
    EXPECT_EQ(texture->copy_to_device(nullptr).message(), "Target buffer is undefined");
    // A new texture can be filled from a buffer or from another texture, and both have to give the
    // same picture.
    for (cl_mem memory : {buffer->get_memory(), texture->get_memory()})
        EXPECT_EQ(readChannel(TextureHolder::Make(testQueue(), texture->get_desc(), memory, true)),
                  readChannel(texture));
}

TEST(Texture, ReportsWhatTheDeviceCannotHold) {
    // 2^30 * 2^30 texels of 16 bytes are 2^64 bytes, which wraps to 0 in a 64-bit size.
    EXPECT_THROW(TextureHolder::Make(testQueue(), TextureDesc::rgba(1 << 30, 1 << 30)),
                 texture::memory_exception);
    EXPECT_THROW(TextureHolder::Make(testQueue(), TextureDesc::rgba(0, 5)), texture::memory_exception);
    EXPECT_THROW(TextureHolder::Make(nullptr, TextureDesc::rgba(5, 5)), texture::memory_exception);
}

TEST(Texture, IsCropped) {
    const TexturePointer texture = numbered(10, 8);
    // The shares are cut from the left, right, top and bottom, in this order. Of 10 x 8 texels 1
    // and 2 columns and 0 and 2 rows go, which leaves columns 1 to 7 and rows 0 to 5. The first
    // texel is therefore 1 and the last 5 * 10 + 7 = 57.
    const TexturePointer part = TextureHolder::Crop(texture, 0.1f, 0.2f, 0, 0.25f);
    EXPECT_EQ(part->get_width(), 7u);
    EXPECT_EQ(part->get_height(), 6u);
    EXPECT_EQ(readChannel(part).front(), 1);
    EXPECT_EQ(readChannel(part).back(), 57);
    // Shares that add up to the whole side or more leave nothing, and the result is null rather
    // than an exception.
    EXPECT_EQ(TextureHolder::Crop(texture, 0.5f, 0.5f, 0, 0), nullptr);
    EXPECT_EQ(TextureHolder::Crop(texture, 0, 0, 0.8f, 0.8f), nullptr);
}

TEST(Texture, IsTurnedAndMirrored) {
    const TexturePointer texture = numbered(3, 2); // 0 1 2 / 3 4 5
    const TexturePointer turned = TextureHolder::Rotate90(texture, RotateCounterClockwise);
    EXPECT_EQ(turned->get_width(), 2u);
    EXPECT_EQ(readChannel(turned), (Values{2, 5, 1, 4, 0, 3}));
    EXPECT_EQ(readChannel(TextureHolder::Rotate90(texture, RotateClockwise)), (Values{3, 0, 4, 1, 5, 2}));
    EXPECT_EQ(readChannel(TextureHolder::Flip(texture, FlipHorizontal)), (Values{2, 1, 0, 5, 4, 3}));
    EXPECT_EQ(readChannel(TextureHolder::Flip(texture, FlipVertical)), (Values{3, 4, 5, 0, 1, 2}));
    EXPECT_EQ(readChannel(TextureHolder::Flip(texture, FlipBoth)), (Values{5, 4, 3, 2, 1, 0}));
    // Without a flip this only converts the format: 6 texels of 4 half floats take 48 bytes.
    const TexturePointer half = TextureHolder::Flip(texture, FlipNone, TextureDesc::HalfFloat);
    EXPECT_EQ(half->get_length(), 48u);
}

TEST(Memory, ReturnsItsContents) {
    const Values values = {1, 2, 3};
    const MemoryPointer buffer = MemoryHolder::Make(testQueue(), values.data(), 12);
    // No length is given, so the holder has to learn the 12 bytes from the memory object itself.
    const MemoryPointer wrapped = MemoryHolder::Make(testQueue(), buffer->get_memory());
    Values read;
    EXPECT_FALSE(wrapped->get_contents(read));
    EXPECT_EQ(read, values);
    EXPECT_EQ(wrapped->get_contents(read.data(), 11).message(),
              "Buffer length not enough to copy memory object");
}

TEST(Memory, ReportsWhatItCannotBe) {
    const auto messageOf = [](auto make) -> std::string {
        try {
            make();
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        // If nothing is thrown, the empty text fails the comparison, so a missing exception is
        // noticed too.
        return "";
    };
    EXPECT_EQ(messageOf([] { MemoryHolder::Make(testQueue(), nullptr, 0); }),
              "Device memory could not be allocated with size: 0");
    // The handle belongs to an image, not to a buffer. The temporary texture lives until the whole
    // call is over, so the handle is valid while it is examined.
    EXPECT_EQ(messageOf([] { MemoryHolder::Make(testQueue(), numbered(2, 2)->get_memory()); }),
              "Device memory is not a memory object");
}
