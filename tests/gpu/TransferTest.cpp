/*
 * Moves pixels between the host, device buffers and textures, and decodes image files into
 * textures. Transfers happen in the constructors of Rgba2Texture and RgbaFromTexture, so there is
 * no separate call to run them. TextureInput instead keeps one texture through several loads and
 * replaces it only when a load succeeds.
 */
#include "gpu/Transfer.h"
#include "support/Gpu.h"

#include <opencv2/core.hpp>
#include <opencv2/imgcodecs.hpp>

using namespace orvitone;

namespace {
std::string encoded(const char* extension, const cv::Mat& image) {
    std::vector<std::uint8_t> bytes;
    cv::imencode(extension, image, bytes);
    return {bytes.begin(), bytes.end()};
}
} // namespace

TEST(Transfer, UploadsAndReadsBack) {
    // These values are exact in half floats as well, so both formats can be compared without a
    // tolerance. The 2 and the -1 show that nothing is clamped.
    const std::vector<Pixel> pixels = {{0, 0.25f, 0.5f, 1}, {2, -1, 0.125f, 0}};
    const MemoryPointer buffer = MemoryHolder::Make(testQueue(), pixels.data(), 32);
    const void* sources[] = {pixels.data(), buffer->get_memory()};
    for (const bool isDeviceBuffer : {false, true})
        for (const bool isHalfFloat : {false, true}) {
            const Rgba2Texture upload(testQueue(), sources[isDeviceBuffer], 2, 1, isDeviceBuffer,
                                      isHalfFloat);
            EXPECT_EQ(upload.get_texture()->get_length(), isHalfFloat ? 16u : 32u);

            const MemoryPointer target = MemoryHolder::Make(testQueue(), nullptr, 32);
            RgbaFromTexture(testQueue(), target->get_memory(), upload.get_texture(), true, isHalfFloat);
            std::vector<Pixel> copy;
            target->get_contents(copy);
            EXPECT_EQ(copy, pixels);
            if (!isHalfFloat) {
                std::vector<Pixel> onHost(2);
                RgbaFromTexture(testQueue(), onHost.data(), upload.get_texture());
                EXPECT_EQ(onHost, pixels);
            }
        }
    EXPECT_EQ(Rgba2Texture(testQueue(), nullptr, 2, 1).get_texture(), nullptr);
}

TEST(Transfer, DecodesImages) {
    // OpenCV keeps blue first, so the scalar (0, 128, 64) is a red of 64. Values are divided by
    // 256 or 65536 and not by the largest value: 64 gives 0.25 and 255 gives 0.99609375. A missing
    // alpha gets the largest value, and grey is repeated in all three colours.
    const struct {
        const char* extension;
        cv::Mat image;
        Pixel pixel;
    } cases[] = {
        {".png", cv::Mat(2, 3, CV_8UC4, cv::Scalar(0, 128, 255, 255)), {0.99609375f, 0.5f, 0, 0.99609375f}},
        {".png", cv::Mat(2, 3, CV_8UC3, cv::Scalar(0, 128, 64)), {0.25f, 0.5f, 0, 0.99609375f}},
        {".tif", cv::Mat(2, 3, CV_16UC1, cv::Scalar(16384)), {0.25f, 0.25f, 0.25f, 65535.0f / 65536}},
    };
    TextureInput input(testQueue());
    for (const auto& [extension, image, pixel] : cases) {
        EXPECT_EQ(input.load_image(encoded(extension, image)).message(), "OK");
        EXPECT_EQ(input.get_texture()->get_width(), 3u);
        EXPECT_EQ(readPixels(input.get_texture()).at(5), pixel);
    }

    const auto shorts = decode_image(encoded(cases[0].extension, cases[0].image), TextureDesc::UInt16);
    ASSERT_TRUE(shorts);
    // 3 x 2 pixels of 4 channels of 2 bytes. Green takes bytes 2 and 3, and the high byte comes
    // second.
    EXPECT_EQ(shorts->pixels.size(), 3u * 2 * 4 * 2);
    EXPECT_EQ(shorts->pixels[3], 0x80); // green is 128 * 256
}

TEST(Transfer, KeepsItsTextureWhenALoadFails) {
    TextureInput input(testQueue());
    // 64 floats are exactly 4 * 2 * 2 pixels of 4 channels. The 5 x 4 pixels asked for below would
    // need 80.
    const std::vector<float> pixels(64, 1);
    EXPECT_FALSE(input.load_pixels(pixels, 4, 2, 2));
    const TexturePointer texture = input.get_texture();
    EXPECT_EQ(texture->get_desc().type, TextureDesc::Texture3D);

    EXPECT_EQ(input.load_image("no image").code(), ErrorCode::failed);
    EXPECT_EQ(input.load_image("").code(), ErrorCode::failed);
    EXPECT_EQ(input.load_pixels(pixels, 5, 4).code(), ErrorCode::invalidArgument);
    EXPECT_EQ(input.load_pixels(pixels, 0, 0).code(), ErrorCode::failed);
    EXPECT_EQ(input.get_texture(), texture);
}
