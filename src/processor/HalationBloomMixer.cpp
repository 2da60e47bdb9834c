#include "processor/HalationBloomMixer.h"

#include "processor/Bloom.h"
#include "processor/Halation.h"

namespace orvitone {

template <class Stage>
void HalationBloomMixer::run_stage(const State& stageState, const TexturePointer& destination) const {
    Stage stage(get_command_queue(), stageState, get_wait_completed());
    stage.set_viewport(get_viewport());
    stage.process(get_source(), destination);
}

void HalationBloomMixer::process() {
    const states::Halation& halation = state().halation_options;
    const states::Bloom& bloom = state().bloom_options;
    const bool masked = halation.mask_view.mode;
    // Who looks at the mask of one effect doesn't want to see the other.
    const bool together = masked == bloom.mask_view.mode;
    const bool hasHalation = halation.build && halation.enabled;
    const bool hasBloom = bloom.build && bloom.enabled;
    if (hasHalation && (!hasBloom || (!together && masked)))
        return run_stage<HalationKernel>(state(), get_destination());
    if (hasBloom && (!hasHalation || !together))
        return run_stage<FilmBloomKernel>(state(), get_destination());
    if (!hasHalation)
        return pass();

    TextureDesc desc = get_source()->get_desc();
    desc.pixel_format = TextureDesc::HalfFloat;
    desc.mem_flags = DeviceOnly;
    const TexturePointer glow = TextureHolder::Make(get_command_queue(), desc);
    State bloomOnly = state();
    bloomOnly.bloom_options.mask_view.mode = true;
    run_stage<FilmBloomKernel>(bloomOnly, glow);
    run_stage<HalationKernel>(state(), get_destination());
    run(CommandEncoder::Size(glow), get_destination(), get_destination(), glow, masked);
}

} // namespace orvitone
