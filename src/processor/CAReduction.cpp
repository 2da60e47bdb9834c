#include "processor/CAReduction.h"

#include "gpu/ChannelBlur.h"
#include "gpu/EdgesDetector.h"
#include "gpu/Morphology.h"
#include "gpu/Resample.h"

#include <cmath>

namespace orvitone {

void CAReductionKernel::process() {
    const states::CAReduction& reduction = state().input.ca_reduction;
    const float details = reduction.details.mapped();
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();

    const TextureDesc desc =
        reduced_source(reduction.basic_size / static_cast<float>(get_source()->get_height()));
    const CommandEncoder::Size size(desc.width, desc.height);
    const TexturePointer picture = TextureHolder::Make(queue, desc);
    const TexturePointer highlights = TextureHolder::Make(queue, desc);
    const TexturePointer fringes = TextureHolder::Make(queue, desc);

    ResampleKernel(queue, get_source(), picture, ORVT_Bilinear, wait).process();
    PassKernel(queue, picture, highlights, wait).process();
    GaussianBlur(queue, {details, details, details, 0},
                 {.slope = {12.75f, 12.75f, 12.75f, 0},
                  .channel_flags = {true, true, true, false},
                  .direction = ORVT_Forward},
                 ORVT_ADDRESS_CLAMP, 0.001f, wait)
        .process(highlights, highlights);
    EdgesDetector(queue, {1, 2, 3, 4}, wait).process(picture, fringes);
    Function(queue, "kernel_ca_reduction_overlay", wait)
        .run(size, picture, fringes, fringes, highlights, reduction.amount.mapped(), details);
    DilateKernel(queue, 1, 1, wait).process(fringes, fringes);
    SaturationAverage(queue, static_cast<int>(std::ceil(0.5f * details)) + 1, 1, wait)
        .process(picture, picture);
    run(CommandEncoder::Size(get_destination()), get_source(), get_destination(), fringes, picture);
}

} // namespace orvitone
