#include "processor/ColorHead.h"

namespace orvitone {

void ColorHeadKernel::setup(CommandEncoder& encoder) {
    const states::ColorHead& head = state().print_options.color_head;
    const states::SplitToning& toning = state().print_options.toning;
    const auto tone = [&](const states::RangedValue& band) { return toning.enabled ? band.mapped() : 0.0f; };
    encoder.set(get_overscan_mask(), 2);
    encoder.set(head.yellow.mapped(), 3);
    encoder.set(head.magenta.mapped(), 4);
    encoder.set(head.cyan.mapped(), 5);
    encoder.set(head.preserve_exposure.mapped(), 6);
    encoder.set(tone(toning.shadows), 7);
    encoder.set(tone(toning.midtones), 8);
    encoder.set(tone(toning.highlights), 9);
    encoder.set(head.blending.opacity.mapped(), 10);
    encoder.set(head.preserve_density ? ORVT_Color : ORVT_Normal, 11);
}

} // namespace orvitone
