/*
 * Checks lookup tables in their layouts: a line, a square of tiles, a cube and a Hald image.
 * Identity tables show where an entry lies, since its colour is its own position. The conversions
 * are then checked against such positions or against the identity of the wanted kind. Pixels are
 * read back as one flat list, so the tests compute indices by hand.
 */
#include "gpu/CLut.h"
#include "support/Gpu.h"

using namespace orvitone;

namespace {
/// A 512 x 512 square of 64 levels, each entry of which shows where it lies.
std::vector<float> tiledSquare() {
    // Red and green hold the texel's own column and row over 512, so an entry of the cube tells
    // which texel it was taken from.
    std::vector<float> pixels;
    for (int y = 0; y < 512; ++y)
        for (int x = 0; x < 512; ++x)
            pixels.insert(pixels.end(), {static_cast<float>(x) / 512, static_cast<float>(y) / 512, 0.5f, 1});
    return pixels;
}
} // namespace

TEST(CLut, BeginsAsIdentity) {
    const CLut3DIdentity cube(testQueue(), 65);
    // Red runs fastest, then green, then blue. Entry 64 of 65 is 1, and entry 32 is 32 / 64 = 0.5.
    EXPECT_EQ(readPixels(cube.get_texture())[(32 * 65 + 32) * 65 + 64], (Pixel{1, 0.5f, 0.5f, 1}));

    const CLut2DIdentity square(testQueue(), 64);
    EXPECT_EQ(square.get_texture()->get_width(), 512u);
    // Column 70 and row 130 lie in tile column 1 and tile row 2, thus in level 2 * 8 + 1 = 17, at
    // 6 and 2 within the tile. The divisor is 64, so a square ends at 63 / 64.
    EXPECT_EQ(readPixels(square.get_texture())[130 * 512 + 70], (Pixel{6.0f / 64, 2.0f / 64, 17.0f / 64, 1}));

    EXPECT_THAT(readChannel(CLut1DIdentity(testQueue(), 5).get_texture(), 2),
                areNear({0, 0.25f, 0.5f, 0.75f, 1}));
}

TEST(CLut, TurnsTheTilesOfASquareIntoACube) {
    CLutSquareInput input(testQueue());
    // An input without pixels is allowed and makes a table of size 0.
    EXPECT_EQ(CLut(input).get_lut_size(), 0u);
    ASSERT_FALSE(input.load_pixels(tiledSquare(), 512, 512));
    EXPECT_EQ(CLut(input).get_lut_size(), 64u);

    const CLutTransform cube(testQueue(), input, CLut::lut_3d);
    EXPECT_EQ(cube.get_lut_size(), 64u);
    const std::vector<Pixel> pixels = readPixels(cube.get_texture());
    ASSERT_EQ(pixels.size(), 64u * 64 * 64);
    // For {5, 60, 17} the tile is column 1, row 2, so the texel is 64 + 5 = 69 across and 128 + 60
    // = 188 down.
    for (const auto& [x, y, z] : {std::array{0, 0, 0}, {63, 63, 63}, {5, 60, 17}, {33, 1, 40}}) {
        const Pixel expected = {static_cast<float>(64 * (z % 8) + x) / 512,
                                static_cast<float>(64 * (z / 8) + y) / 512, 0.5f, 1};
        EXPECT_THAT(pixels[static_cast<std::size_t>((z * 64 + y) * 64 + x)], isNear(expected, 1e-4f));
    }
}

TEST(CLut, IsConvertedBetweenAllKinds) {
    // The order matters: the expected table is picked below with the type as index, so it must
    // follow the enumerators.
    const auto identities = [](std::size_t size) {
        return std::array<CLut, 3>{CLut1DIdentity(testQueue(), size), CLut2DIdentity(testQueue(), size),
                                   CLut3DIdentity(testQueue(), size)};
    };
    const auto expected = identities(16);
    for (const CLut& source : identities(64))
        for (const CLut::Type to : {CLut::lut_1d, CLut::lut_2d, CLut::lut_3d}) {
            const CLutTransform converted(testQueue(), source, to, 16);
            EXPECT_EQ(converted.get_lut_type(), to);
            // Not exactly: a square ends below 1, and a cube is read without correction for half texels.
            for (const std::size_t channel : {0, 1, 2})
                EXPECT_THAT(readChannel(converted.get_texture(), channel),
                            areNear(readChannel(expected[to].get_texture(), channel), 0.02f))
                    << source.get_lut_type() << " to " << to;
        }
}

TEST(CLut, ReadsAHaldImageAsACube) {
    // 4 levels fill 8 x 8 texels, red first.
    const TexturePointer image = makeTexture(8, 8, [](float x, float y) {
        // Texel 27, for example, has red 27 % 4 = 3, green 27 / 4 % 4 = 2 and blue 27 / 16 = 1,
        // each then divided by 3.
        const int i = static_cast<int>(y * 8 + x);
        return Pixel{static_cast<float>(i % 4) / 3, static_cast<float>(i / 4 % 4) / 3,
                     static_cast<float>(i / 16) / 3, 1};
    });
    const CLutTransform cube(testQueue(), CLut(image, 4, CLut::lut_hald), CLut::lut_3d);
    const std::vector<Pixel> pixels = readPixels(cube.get_texture());
    EXPECT_THAT(pixels.front(), isNear({0, 0, 0, 1}));
    EXPECT_THAT(pixels[3], isNear({1, 0, 0, 1}));
    EXPECT_THAT(pixels.back(), isNear({1, 1, 1, 1}));
}
