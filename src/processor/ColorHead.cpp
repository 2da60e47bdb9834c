/*
 * Runs the colour head and split toning as one kernel, with settings read from the state at each
 * call.
 */
#include "processor/ColorHead.h"

namespace orvitone {

void ColorHeadKernel::work() {
    const states::ColorHead& head = state().print_options.color_head;
    const states::SplitToning& toning = state().print_options.toning;
    // With toning off the bands go in as 0, since the colour head in the same kernel still has to
    // run.
    const auto tone = [&](const states::RangedValue& band) { return toning.enabled ? band.mapped() : 0.0f; };
    m_head.run(CommandEncoder::Size(get_destination()), get_source(), get_destination(), gate(),
               head.yellow.mapped(), head.magenta.mapped(), head.cyan.mapped(),
               head.preserve_exposure.mapped(), tone(toning.shadows), tone(toning.midtones),
               tone(toning.highlights), head.blending.opacity.mapped(),
               head.preserve_density ? ORVT_Color : ORVT_Normal, place());
}

} // namespace orvitone
