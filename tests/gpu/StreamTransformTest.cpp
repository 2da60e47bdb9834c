/*
 * Sends single colours through a stream space in both directions and compares them with known
 * values. A space brings a lookup table, a transfer function or neither, and the impact blends its
 * result with the source. The expected alpha is the one that went in. The last test covers the
 * list from which spaces are picked.
 */
#include "gpu/StreamTransform.h"
#include "support/Gpu.h"

using namespace orvitone;

namespace {
Pixel transformed(const Pixel& color, const StreamSpace& space, ORVT_TransformDirection direction,
                  float impact = 1) {
    const TexturePointer source = makeTexture(1, 1, [&](float, float) { return color; });
    const TexturePointer destination = makeTexture(1, 1);
    StreamTransform(testQueue(), source, destination, space, direction, impact).process();
    return readPixels(destination).at(0);
}

/// A space whose table returns every colour from 1/16 to 15/16 as it is.
StreamSpace withTable(const std::string& id) {
    // The space holds bare pointers to these entries, so they are static and outlive the call. Red
    // changes fastest, then green, then blue, and entry k of 8 holds (2k + 1) / 16, the middle of
    // its cell: 1/16 for the first and 15/16 for the last.
    static const std::vector<Pixel> entries = [] {
        std::vector<Pixel> cube;
        for (int i = 0; i < 512; ++i)
            cube.push_back({static_cast<float>(i % 8 * 2 + 1) / 16,
                            static_cast<float>(i / 8 % 8 * 2 + 1) / 16,
                            static_cast<float>(i / 64 * 2 + 1) / 16, 1});
        return cube;
    }();
    StreamSpace space;
    space.id = id;
    space.transform_lut = {0, {1, 8, 4}, {1, 8, 4}};
    space.forward_lut = space.inverse_lut = entries.front().data();
    return space;
}
} // namespace

TEST(StreamTransform, MixesWithTheClampedSource) {
    const Pixel color = {1.5f, -0.5f, 0.25f, 0.5f};
    EXPECT_EQ(transformed(color, {}, ORVT_Forward), color);
    EXPECT_THAT(transformed(color, {}, ORVT_Forward, 0.5f), isNear({1.25f, -0.25f, 0.25f, 0.5f}));
    EXPECT_THAT(transformed(color, {}, ORVT_Inverse, 0), isNear({1, 0, 0.25f, 0.5f}));
}

TEST(StreamTransform, EncodesForPrintFilm) {
    const StreamSpace& space = cineonPrintLogSpace();
    EXPECT_THAT(transformed({-1, 0.5f, 2, 0.5f}, space, ORVT_Inverse),
                isNear({0.092866f, 0.524926f, 1, 0.5f}));
    // Both calls must return the same table, so it is built once and then reused.
    EXPECT_EQ(get_stream_lut(testQueue(), space, ORVT_Inverse),
              get_stream_lut(testQueue(), space, ORVT_Inverse));
    // The space acts in the inverse direction only; forward even a 2 comes through unclamped.
    EXPECT_EQ(transformed({0.2f, 0.5f, 2, 1}, space, ORVT_Forward), (Pixel{0.2f, 0.5f, 2, 1}));
}

TEST(StreamTransform, RaisesTheToeOfAcescct) {
    // Undoes the scaling before the forward lookup, which is (x + 0.01) / 1.019. To look up 0.1
    // the input has to be 0.0919. The inverse direction takes its input as it is.
    const auto forwardInput = [](float lookedUp) { return lookedUp * 1.019f - 0.01f; };
    const Pixel input = {forwardInput(0.1f), forwardInput(0.2f), forwardInput(0.7f), 0.5f};
    EXPECT_THAT(transformed(input, withTable("other"), ORVT_Forward), isNear({0.1f, 0.2f, 0.7f, 0.5f}));
    // The table is the same as above, so the id alone brings in the toe. It moves 0.1, down in
    // this direction and up in the inverse one, and leaves 0.2 and 0.7 alone.
    EXPECT_THAT(transformed(input, withTable("aces_cct_ap1"), ORVT_Forward),
                isNear({0.0811244f, 0.2f, 0.7f, 0.5f}));
    EXPECT_THAT(transformed({0.1f, 0.2f, 0.7f, 0.5f}, withTable("aces_cct_ap1"), ORVT_Inverse),
                isNear({0.1140691f, 0.2f, 0.7f, 0.5f}));
}

// Which one is used depends on the device.
TEST(StreamTransform, FindsTheSameInTextureAndBuffer) {
    const auto source = makeTexture(9, 9, [](float x, float y) {
        return Pixel{x / 8, y / 8, (x + y) / 16, 1};
    });
    const auto fromBuffer = makeTexture(9, 9), fromTexture = makeTexture(9, 9);
    const auto lut = get_stream_lut(testQueue(), cineonPrintLogSpace(), ORVT_Inverse);
    Function lookUp(testQueue(), "kernel_orvitone_camera_profile");
    lookUp.run(CommandEncoder::Size(source), source, fromBuffer, *lut);
    // Here the texture is passed by hand with no buffer, while the run before leaves the choice to
    // the table.
    lookUp.run(CommandEncoder::Size(source), source, fromTexture, lut->texture, nullptr);
    for (const std::size_t channel : {0, 1, 2})
        EXPECT_THAT(readChannel(fromBuffer, channel), areNear(readChannel(fromTexture, channel)));
}

TEST(StreamTransform, UndoesItsTransferFunction) {
    StreamSpace space;
    space.id = "log";
    space.transform_func.is_identity = 0;
    // The published curve of ACEScct below a gamma of 2.4 with a straight beginning.
    space.transform_func.cs_params.log = {
        1, 2,          1 / 17.52f,         9.72f / 17.52f,    1,
        0, 0.0078125f, 0.155251141552511f, 10.5402377416545f, 0.0729055341958355f,
        1};
    space.transform_func.cs_params.gamma = {1, 1 / 2.4f, 0.0031308f, 12.92f, 0.055f, 1.055f, 0.04045f};

    // 0.4135884 encodes middle grey, 0.18, and sRGB shows that as 0.4613561.
    EXPECT_THAT(transformed({0.4135884f, 0.0729055f, 0.5547945f, 1}, space, ORVT_Forward),
                isNear({0.4613561f, 0, 1, 1}, 1e-4f));
    // The same pairs backwards. 0.5547945 is 9.72 / 17.52, which stands for a linear 1, and
    // 0.0729055 is the offset of the straight part, which stands for 0.
    EXPECT_THAT(transformed({0.4613561f, 0, 1, 1}, space, ORVT_Inverse),
                isNear({0.4135884f, 0.0729055f, 0.5547945f, 1}, 1e-4f));
}

TEST(StreamInput, ListsEachSpaceOnce) {
    processor::StreamInput spaces;
    EXPECT_TRUE(spaces.add(passThroughSpace()));
    EXPECT_FALSE(spaces.add(passThroughSpace()));
    EXPECT_EQ(spaces.find_by_id("by_pass"), 0);
    // The id is no name: this space is called "By Pass".
    EXPECT_EQ(spaces.find_by_name("by_pass"), -1);
    EXPECT_EQ(spaces.get(0).name, "By Pass");
    // An index outside the list yields a default space instead of failing. The list has one entry
    // here, so 1 is outside as well.
    EXPECT_EQ(spaces.get(-1).id, "rec_709_g22");
    EXPECT_EQ(spaces.get(1).id, "rec_709_g22");
}
