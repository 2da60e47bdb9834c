#pragma once

#include "gpu/Math.h"

#include <algorithm>

namespace orvitone {

/// Which part of the full image a texture holds, so that effects laid out over the frame stay in place.
struct ViewPortHolder {
    ViewPortHolder(math::float2 at, math::float2 extent, math::float2 fullImageSize, math::float2 ofTexture)
        : origin{std::clamp(at.x, 0.0f, 1.0f), std::clamp(at.y, 0.0f, 1.0f)}
        , size{std::min(extent.x, 1 - origin.x), std::min(extent.y, 1 - origin.y)}
        , imageSize(fullImageSize)
        , textureSize(ofTexture) {}

    /// Of two lengths along x and y, the one along the shorter side of the texture.
    float along_short_side(math::float2 lengths) const {
        return textureSize.y > textureSize.x ? lengths.x : lengths.y;
    }

    math::float2 origin; ///< in fractions of the full image, as the size
    math::float2 size;
    math::float2 imageSize; ///< in pixels
    math::float2 textureSize;
};

} // namespace orvitone
