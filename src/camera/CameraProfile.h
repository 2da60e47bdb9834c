#pragma once

#include "film/ProfileCache.h"

namespace orvitone {

/// How a camera's colors become working colors.
class CameraProfile {
public:
    static constexpr std::size_t maxLuts = 1;

    explicit CameraProfile(std::vector<Lut3D> luts)
        : m_lut(std::move(luts.front())) {}

    const Lut3D& lut() const { return m_lut; }

private:
    Lut3D m_lut;
};

using CameraProfileCache = ProfileCache<CameraProfile>;

} // namespace orvitone
