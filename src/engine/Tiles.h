#pragma once

#include <opencv2/core.hpp>
#include <vector>

// Pictures that are too large for a texture are processed in tiles. Each is processed with a margin, from
// which the tiles take the band over which they fade into each other.

constexpr int tileMargin = 50;

struct Tile {
    cv::Rect area;
    cv::Rect withMargin;
};

/// The side of the fewest square tiles that fit into a texture with their margins; 0 when none does.
int computeTileSize(cv::Size picture, int maxTextureSize);

/// In the order in which they must be blended.
std::vector<Tile> makeTiles(cv::Size picture, int tileSize);

/// Puts a processed tile, with its margin, into the picture. Both are float RGBA.
void blendTile(cv::Mat& picture, const cv::Mat& pixels, const Tile& tile);
