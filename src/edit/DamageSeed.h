#pragma once

#include "app/Hash.h"
#include "edit/EditSettings.h"

#include <algorithm>

/// Gives edits the seed that they lack when they are new, or were stored by an older version. The same image
/// always gets the same one.
inline void completeSeed(EditSettings& edits, std::string_view image) {
    std::uint32_t& seed = edits.state.film_damage.seed;
    if (seed == 0)
        seed = std::max(1U, static_cast<std::uint32_t>(fnv1a64(image)));
}
