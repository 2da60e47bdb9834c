/*
 * Checks how a large picture is cut into overlapping square tiles and how the results are blended
 * into one picture again.
 */
#include "engine/Tiles.h"

#include <gmock/gmock.h>

TEST(Tiles, AreAsFewAsTheTextureAllows) {
    const struct {
        cv::Size picture;
        int maxTexture, side;
        size_t count;
    } cases[] = {
        {{20000, 10000}, 16384, 10000, 2}, {{40000, 30000}, 16384, 15000, 6}, {{8000, 6000}, 4096, 3000, 6}};
    for (const auto& [picture, maxTexture, side, count] : cases) {
        EXPECT_EQ(computeTileSize(picture, maxTexture), side);
        EXPECT_EQ(makeTiles(picture, side).size(), count);
    }
    EXPECT_EQ(computeTileSize({100, 100}, 100), 0);
    // The second tile begins 50 pixels early, at 9950, and has no margin at the picture's edge,
    // hence a width of 10050.
    EXPECT_EQ(makeTiles({20000, 10000}, 10000)[1].withMargin, cv::Rect(9950, 0, 10050, 10000));
}

TEST(Tiles, FadeIntoEachOther) {
    const cv::Size size(170, 130);
    // NaN survives any blending, so a pixel that is mixed before it was first written remains
    // visible to checkRange().
    cv::Mat picture(size, CV_32FC4, cv::Scalar::all(NAN));
    float value = 0;
    for (const Tile& tile : makeTiles(size, 100))
        blendTile(picture, cv::Mat(tile.withMargin.size(), CV_32FC4, cv::Scalar::all(value++)), tile);

    const auto at = [&](int x, int y) { return picture.at<cv::Vec4f>(y, x)[3]; };
    EXPECT_EQ(at(99, 99), 0);
    EXPECT_EQ(at(100, 0), 0);
    // The fade runs from x = 100 to 129 with a weight of (x - 100) / 29, here between tile 0 and
    // tile 1.
    EXPECT_FLOAT_EQ(at(110, 0), 10 / 29.0f);
    EXPECT_EQ(at(129, 0), 1);
    EXPECT_FLOAT_EQ(at(0, 110), 2 * 10 / 29.0f);
    EXPECT_EQ(at(169, 129), 3);
    EXPECT_TRUE(cv::checkRange(picture)) << "every pixel is written";
}
