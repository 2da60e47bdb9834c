#include "processor/Vignette.h"

#include <limits>

namespace orvitone {

void VignetteKernel::setup(CommandEncoder& encoder) {
    const states::Vignette& vignette = state().vignette_options;
    // While the user moves it, the vignette shows its shape: dark, with a hard edge.
    const bool preview = vignette.mask_view.mode || vignette.position.in_progress;
    const auto& [radius, softness] = vignette.gradient;
    const float middle = radius.mapped();
    const float width = preview ? softness.lo : softness.mapped();
    const bool soft = std::abs(width) > std::numeric_limits<float>::epsilon();
    const auto& [x, y] = vignette.position.coord;

    encoder.add(math::float2{(x + 1) / 2, (y + 1) / 2}, middle - (soft ? width : 0.0001f),
                middle + (soft ? width : 0.001f), preview ? -3.0f : vignette.exposure.value,
                (vignette.ratio.mapped() - 0.5f) * 2, preview ? 1.0f : vignette.opacity.mapped(),
                region().origin, region().size, place());
}

} // namespace orvitone
