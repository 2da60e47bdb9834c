#pragma once

#include "film/ProfileCache.h"

namespace orvitone {

/// A film or print medium at several exposures: under-exposed, normal, over-exposed.
class FilmProfile {
public:
    static constexpr std::size_t maxLuts = 4;

    explicit FilmProfile(std::vector<Lut3D> luts)
        : m_luts(std::move(luts)) {}

    /// Null when the file holds fewer tables.
    const Lut3D* lut(std::size_t index) const { return index < m_luts.size() ? &m_luts[index] : nullptr; }

private:
    std::vector<Lut3D> m_luts;
};

using FilmProfileCache = ProfileCache<FilmProfile>;

} // namespace orvitone
