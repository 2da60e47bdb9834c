#include "processor/SourceBoost.h"

namespace orvitone {

void SourceBoost::setup(CommandEncoder& encoder) {
    const states::Input& input = state().input;
    encoder.set(input.camera.exposure.compensation, 2);
    encoder.set(input.developer.contrast.mapped(), 3);
    encoder.set(input.developer.midtone_point.mapped(), 4);
    encoder.set(input.developer.color_contrast.mapped(), 5);
    encoder.set(input.developer.color_boost.mapped(), 6);
    encoder.set(input.developer.enabled, 7);
}

} // namespace orvitone
