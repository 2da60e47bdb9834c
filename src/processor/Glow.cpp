/*
 * Lays spread light over the source, and gives each picture a fresh reduced copy to gather that
 * light in.
 */
#include "processor/Glow.h"

#include "gpu/kernels/glow.h"

namespace orvitone {

void GlowKernel::lay_light(const PictureBuffer& halation, const PictureBuffer& bloom) {
    const states::Halation& red = state().halation_options;
    const states::Bloom& white = state().bloom_options;
    // The third value falls as the power rises: 1 at the low end, 1/4 at 3 above it.
    const ORVT_HalationGlow halationGlow = {red.opacity.mapped(), red.global_diffusion.mapped(),
                                            1 / (red.power.mapped() - red.power.lo + 1),
                                            red.blue_compensation.mapped()};
    const ORVT_BloomGlow bloomGlow = {white.impact.mapped(), white.lights_mask_level.mapped(),
                                      white.saturation.mapped()};
    // Halation's mask view wins when both lights are present.
    m_glow.run(CommandEncoder::Size(get_destination()), get_source(), get_destination(), halation,
               halationGlow, bloom, bloomGlow, halation.memory ? red.mask_view.mode : white.mask_view.mode,
               place());
}

void LightKernel::begin(std::array<int, 2> picture) {
    GlowKernel::begin(picture);
    // Margin, look and light all dereference this copy, so begin must come first.
    m_copy = make_copy();
}

} // namespace orvitone
