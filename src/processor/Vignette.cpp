/*
 * Turns the vignette settings into the numbers that the kernel takes, anew for each run, and runs
 * it over the whole destination.
 */
#include "processor/Vignette.h"

#include <limits>

namespace orvitone {

ORVT_Vignette vignetteOf(const states::Vignette& vignette, const ViewPortHolder& region) {
    // While the user moves it, the vignette shows its shape: dark, with a hard edge.
    const bool preview = vignette.mask_view.mode || vignette.position.in_progress;
    const auto& [radius, softness] = vignette.gradient;
    const float middle = radius.mapped();
    const float width = preview ? softness.lo : softness.mapped();
    // A width of about zero would make the inner and outer radius equal; the small fixed offsets
    // keep them apart, so that a radius of 0.5 gives 0.4999 and 0.501.
    const bool soft = std::abs(width) > std::numeric_limits<float>::epsilon();
    const auto& [x, y] = vignette.position.coord;

    // Positions go from -1..1 to 0..1, so 0 becomes the middle, 0.5; a mapped ratio of 0.5 becomes
    // 0.
    return {{(x + 1) / 2, (y + 1) / 2},           middle - (soft ? width : 0.0001f),
            middle + (soft ? width : 0.001f),     preview ? -3.0f : vignette.exposure.value,
            (vignette.ratio.mapped() - 0.5f) * 2, preview ? 1.0f : vignette.opacity.mapped(),
            {region.origin.x, region.origin.y},   {region.size.x, region.size.y}};
}

void VignetteKernel::work() {
    m_vignette.run(CommandEncoder::Size(get_destination()), get_source(), get_destination(),
                   vignetteOf(state().vignette_options, region()), place());
}

} // namespace orvitone
