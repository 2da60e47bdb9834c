/*
 * Splits a large picture into overlapping tiles and puts the processed ones back together without
 * visible seams. Each tile also writes a band beyond its right and lower edge, over which the next
 * ones fade in. This needs the row by row order of `makeTiles`, and a feather no wider than the
 * margin.
 */
#include "engine/Tiles.h"

#include <algorithm>

namespace {
constexpr int feather = 30;

constexpr int divideUp(int value, int divisor) {
    return (value + divisor - 1) / divisor;
}

/// How much of the tile counts so many pixels after its first one, which may be the picture's first one.
float weightAt(int distance, int start) {
    // Rises from 0 at the first pixel to 1 at distance 29. At the picture's edge no earlier tile
    // lies beneath, so the weight is 1 at once.
    return start > 0 && distance < feather ? static_cast<float>(distance) / (feather - 1) : 1;
}
} // namespace

int computeTileSize(cv::Size picture, int maxTextureSize) {
    const int usable = maxTextureSize - 2 * tileMargin;
    if (picture.empty() || usable <= 0)
        return 0;
    // With 3996 usable pixels, a length of 6000 needs 2 tiles, so 3000 each.
    const auto side = [&](int length) { return divideUp(length, divideUp(length, usable)); };
    return std::max(side(picture.width), side(picture.height));
}

std::vector<Tile> makeTiles(cv::Size picture, int tileSize) {
    const cv::Rect all({}, picture);
    std::vector<Tile> tiles;
    for (int y = 0; y < picture.height; y += tileSize)
        for (int x = 0; x < picture.width; x += tileSize) {
            const cv::Rect area = cv::Rect(x, y, tileSize, tileSize) & all;
            const cv::Rect margin(area.x - tileMargin, area.y - tileMargin, area.width + 2 * tileMargin,
                                  area.height + 2 * tileMargin);
            tiles.push_back({area, margin & all});
        }
    return tiles;
}

void blendTile(cv::Mat& picture, const cv::Mat& pixels, const Tile& tile) {
    // Beyond its right and lower edge too: there the next tiles fade in.
    const cv::Rect target = cv::Rect(tile.area.tl(), tile.area.size() + cv::Size(feather, feather)) &
                            cv::Rect({}, picture.size());
    // Usually 50 in both directions, but 0 where the margin was cut off at the picture's edge.
    const cv::Point offset = target.tl() - tile.withMargin.tl();
    for (int y = 0; y < target.height; ++y) {
        auto* const to = picture.ptr<cv::Vec4f>(target.y + y) + target.x;
        const auto* const from = pixels.ptr<cv::Vec4f>(offset.y + y) + offset.x;
        const float rowWeight = weightAt(y, target.y);
        for (int x = 0; x < target.width; ++x) {
            const float weight = rowWeight * weightAt(x, target.x);
            to[x] = weight >= 1 ? from[x] : to[x] * (1 - weight) + from[x] * weight;
        }
    }
}
