/*
 * Hands the camera's exposure and the developer's settings to the kernel, which takes them by
 * position, so their order matters.
 */
#include "processor/SourceBoost.h"

namespace orvitone {

void SourceBoost::setup(CommandEncoder& encoder) {
    const states::Input& input = state().input;
    encoder.add(input.camera.exposure.compensation, input.developer.contrast.mapped(),
                input.developer.midtone_point.mapped(), input.developer.color_contrast.mapped(),
                input.developer.color_boost.mapped(), input.developer.enabled);
}

} // namespace orvitone
