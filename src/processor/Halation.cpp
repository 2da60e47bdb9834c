#include "processor/Halation.h"

#include "gpu/BlendKernel.h"
#include "gpu/ChannelBlur.h"
#include "gpu/Morphology.h"
#include "gpu/Resample.h"

namespace orvitone {

void HalationKernel::process() {
    const states::Halation& halation = state().halation_options;
    m_layer.run(CommandEncoder::Size(get_destination()), get_source(), get_destination(), make_light(),
                halation.mask_view.mode, halation.opacity.mapped(), halation.global_diffusion.mapped(),
                1 / (halation.power.mapped() - halation.power.lo + 1), halation.blue_compensation.mapped());
}

TexturePointer HalationKernel::make_light() const {
    const states::Halation& halation = state().halation_options;
    const float low = halation.exposure.low.mapped(), high = halation.exposure.high.mapped();
    const float smoothness = halation.smoothness.mapped();
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();

    TextureDesc desc = reduced_source(halation.basic_size / static_cast<float>(get_source()->get_height()));
    const CommandEncoder::Size size(desc.width, desc.height);
    const TexturePointer picture = TextureHolder::Make(queue, desc);
    const TexturePointer glow = TextureHolder::Make(queue, desc);
    desc.pixel_format = TextureDesc::HalfFloat;
    const TexturePointer mask = TextureHolder::Make(queue, desc);

    ErodeKernel erode(queue, 1, 1, wait);
    BlendKernel soften(queue, glow, {}, smoothness, ORVT_Normal, ORVT_Bicubic, wait);
    TexturePointer lights = get_source();
    if (smoothness != 0) {
        ResampleKernel(queue, lights, picture, ORVT_Bilinear, wait).process();
        erode.process(picture, glow);
        soften.process(picture, picture);
        lights = picture;
    }
    Function(queue, "kernel_halation_mask", wait).run(size, get_source(), mask, low, high);
    DilateKernel(queue, static_cast<int>((1 - high) * 3) + 4, 1, wait).process(mask, mask);
    Function(queue, "kernel_halation_contrast", wait).run(size, lights, glow, low);
    spread(glow, mask);

    if (smoothness != 0) {
        erode.process(picture, picture);
        soften.set_overlay(picture);
    }
    soften.process(get_source(), picture);
    Function(queue, "kernel_halation_light", wait).run(size, picture, picture, glow, mask);
    return picture;
}

void HalationKernel::spread(const TexturePointer& glow, const TexturePointer& mask) const {
    const states::Halation& halation = state().halation_options;
    const float power = halation.power.mapped();
    const float green = halation.hue.mapped();
    // Part of the radius grows with the frame, of which the picture may show a region only.
    const float region = get_viewport() ? get_viewport()->along_short_side(get_viewport()->size) : 1;
    const float scale = static_cast<float>(glow->get_height()) / (region * halation.basic_size);
    const float radius = halation.local_diffusion.mapped() * (halation.smoothness.mapped() / 3 + 1) * scale +
                         halation.global_diffusion.mapped() * 0.7734f;

    // In this encoding bright red and green weigh far more than dark.
    ChannelsTransform transform{.slope = {6.35f * (power + 1), 4.35f * (power + 1), 0, 0},
                                .channel_flags = {true, true, false, false},
                                .direction = ORVT_Forward};
    GaussianBlur blur(get_command_queue(), {radius, radius * green, 0, 0}, transform, ORVT_ADDRESS_CLAMP,
                      1e-8f, get_wait_completed());
    blur.process(mask, mask);
    blur.process(glow, glow);
    transform.slope = {3.35f, 2.35f, 0, 0};
    blur.set_transform(transform);
    blur.set_radius({radius * (power + 1), radius * green * (power + 1), 0, 0});
    blur.process(glow, glow);
}

} // namespace orvitone
