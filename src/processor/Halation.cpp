/*
 * Turns a reduced copy of the picture into the light that work() lays over it. make_copy() settles
 * how small the copy is, make_light() works it into light by way of planes, and radius() gives the
 * blur in the copy's own pixels. The size of a strip doesn't change the memory, as this work is
 * done on the copy.
 */
#include "processor/Halation.h"

#include "gpu/Planes.h"
#include "gpu/kernels/glow.h"

namespace orvitone {

ReducedCopy HalationKernel::make_copy() const {
    const std::array<int, 2>& picture = place().picture;
    // Aims at a copy of basic_size rows: 540 for a height of 2160 is a scale of 0.25. ReducedCopy
    // keeps a smaller picture at its size.
    return {get_command_queue(), ReducedCopy::Sampled, picture,
            state().halation_options.basic_size / static_cast<float>(picture[1])};
}

std::size_t HalationKernel::memory(std::size_t) const {
    return copy().memory(ORVT_HalationPlanes);
}

PictureBuffer HalationKernel::make_light(const PictureBuffer& copy) const {
    const states::Halation& halation = state().halation_options;
    const float low = halation.exposure.low.mapped(), high = halation.exposure.high.mapped();
    const float power = halation.power.mapped() + 1;
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();

    Planes planes(queue, copy, ORVT_HalationPlanes, wait);
    const math::float2 strong = {6.35f * power, 4.35f * power}, weak = {3.35f, 2.35f};
    WideFunction(queue, "kernel_halation_planes", wait)
        .run(planes.items(), copy, planes, low, high, halation.smoothness.mapped(), strong);
    // A lower threshold grows further: 0.5 gives 1 + 4 = 5, while 1 gives 4.
    planes.grow(ORVT_HalationMask, 3, static_cast<int>((1 - high) * 3) + 4);

    const float red = radius(copy.size[1]) / 2, green = red * halation.hue.mapped();
    planes.blur(ORVT_HalationLights, std::array{red, green, 0.0f, red, green});
    WideFunction(queue, "kernel_halation_encode", wait).run(planes.items(), planes, strong, weak);
    // Blurs what the encode kernel left in the planes, so it can't be joined with the blur before
    // it.
    planes.blur(ORVT_HalationLights, std::array{red * power, green * power});

    const PictureBuffer light = planes.make_picture();
    WideFunction(queue, "kernel_halation_light", wait).run(planes.items(), planes, light, weak, strong);
    return light;
}

float HalationKernel::radius(int lightHeight) const {
    const states::Halation& halation = state().halation_options;
    // Part of it grows with the frame, of which the picture may show a region only.
    const float region = get_viewport() ? get_viewport()->along_short_side(get_viewport()->size) : 1;
    // With 540 rows in the copy and a basic size of 540, a region of 0.5 gives 2.
    const float scale = static_cast<float>(lightHeight) / (region * halation.basic_size);
    return halation.local_diffusion.mapped() * (halation.smoothness.mapped() / 3 + 1) * scale +
           halation.global_diffusion.mapped() * 0.7734f;
}

} // namespace orvitone
