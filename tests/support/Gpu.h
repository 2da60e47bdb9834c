#pragma once

#include "gpu/Kernel.h"

#include <cmath>
#include <gmock/gmock.h>

// One queue for all GPU tests of a program, and pictures small enough to write down.

inline orvitone::CommandQueue testQueue() {
    using orvitone::gpu_device_cache;
    static const auto lend = [] { return gpu_device_cache::instance().get_default_command_queue(); };
    static const orvitone::LentQueue queue(lend()), queueOfCard(lend());
    return orvitone::opencl::texels_in_memory ? queue : queueOfCard;
}

/// While it lives, the device is taken for a graphics card, whose kernels don't reach texels in memory.
struct AsOnGraphicsCard {
    AsOnGraphicsCard() { orvitone::opencl::texels_in_memory = false; }
    ~AsOnGraphicsCard() { orvitone::opencl::texels_in_memory = true; }
};

using Pixel = std::array<float, 4>;

/// A float texture of which each texel is `color(x, y)`.
template <class Color>
orvitone::TexturePointer makeTexture(std::size_t width, std::size_t height, Color color) {
    std::vector<Pixel> pixels;
    for (std::size_t y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; ++x)
            pixels.push_back(color(static_cast<float>(x), static_cast<float>(y)));
    auto desc = orvitone::TextureDesc::rgba(width, height);
    desc.type = orvitone::TextureDesc::Texture2D;
    return orvitone::TextureHolder::Make(testQueue(), desc, pixels.data());
}

inline orvitone::TexturePointer makeTexture(std::size_t width, std::size_t height) {
    return makeTexture(width, height, [](float, float) { return Pixel{}; });
}

/// All texels of a float texture, x fastest.
inline std::vector<Pixel> readPixels(const orvitone::TexturePointer& texture) {
    std::vector<Pixel> pixels;
    EXPECT_EQ(texture->get_contents(pixels).message(), "OK");
    return pixels;
}

/// One channel of all texels.
inline std::vector<float> readChannel(const orvitone::TexturePointer& texture, std::size_t channel = 0) {
    std::vector<float> values;
    for (const Pixel& pixel : readPixels(texture))
        values.push_back(pixel[channel]);
    return values;
}

/// A list of floats, each within the tolerance of the expected one.
inline auto areNear(const std::vector<float>& expected, float tolerance = 1e-5f) {
    return testing::Pointwise(testing::FloatNear(tolerance), expected);
}
inline auto isNear(const Pixel& expected, float tolerance = 1e-5f) {
    return testing::Pointwise(testing::FloatNear(tolerance), expected);
}
