#include "processor/HalationBloomMixer.h"

#include "processor/Bloom.h"
#include "processor/Halation.h"

namespace orvitone {

template <class Stage>
PictureBuffer HalationBloomMixer::light_of() const {
    Stage stage(get_command_queue(), state(), get_wait_completed());
    stage.set_viewport(get_viewport());
    stage.set_source(get_source());
    return stage.make_light();
}

void HalationBloomMixer::process() {
    const states::Halation& halation = state().halation_options;
    const states::Bloom& bloom = state().bloom_options;
    bool hasHalation = halation.build && halation.enabled;
    bool hasBloom = bloom.build && bloom.enabled;
    // Who looks at the mask of one effect doesn't want to see the other.
    if (hasHalation && hasBloom && halation.mask_view.mode != bloom.mask_view.mode)
        (halation.mask_view.mode ? hasBloom : hasHalation) = false;
    if (!hasHalation && !hasBloom)
        return pass();
    lay_light(hasHalation ? light_of<HalationKernel>() : PictureBuffer(),
              hasBloom ? light_of<FilmBloomKernel>() : PictureBuffer());
}

} // namespace orvitone
