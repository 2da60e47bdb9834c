#pragma once

#include "gpu/Math.h"

namespace orvitone::states {

/// A setting as the user sees it, and the range into which the kernels map it.
struct RangedValue {
    float value = 0;
    float min = 0;
    float max = 1;
    float lo = 0; ///< output range; not saved
    float hi = 1;

    /// The value in the output range, not clamped; reversed, `max` maps to `lo`.
    constexpr float mapped(bool reversed = false) const {
        const float share = share_of_range(*this);
        return lo + (hi - lo) * (reversed ? 1 - share : share);
    }

    bool operator==(const RangedValue&) const = default;
};

/// A setting that the kernels use as it is.
struct BoundedValue {
    float value = 0;
    float min = 0;
    float max = 100;
};

} // namespace orvitone::states
