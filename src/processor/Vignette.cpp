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

    encoder.set(math::float2{(x + 1) / 2, (y + 1) / 2}, 2);
    encoder.set(middle - (soft ? width : 0.0001f), 3);
    encoder.set(middle + (soft ? width : 0.001f), 4);
    encoder.set(preview ? -3.0f : vignette.exposure.value, 5);
    encoder.set((vignette.ratio.mapped() - 0.5f) * 2, 6);
    encoder.set(preview ? 1.0f : vignette.opacity.mapped(), 7);
    encoder.set(region().origin, 8);
    encoder.set(region().size, 9);
}

} // namespace orvitone
