/*
 * Lays halation and bloom over the picture in one step, with a kernel for each. begin() makes the
 * kernels that the settings ask for, look() hands them the strips that they gather light from, and
 * work() lays what came of it. begin() must run first, since the other methods go through the
 * kernels that it left.
 */
#include "processor/HalationBloomMixer.h"

#include <algorithm>

namespace orvitone {

void HalationBloomMixer::begin(std::array<int, 2> picture) {
    GlowKernel::begin(picture);
    const states::Halation& halation = state().halation_options;
    const states::Bloom& bloom = state().bloom_options;
    bool hasHalation = halation.build && halation.enabled;
    bool hasBloom = bloom.build && bloom.enabled;
    // Who looks at the mask of one effect doesn't want to see the other.
    if (hasHalation && hasBloom && halation.mask_view.mode != bloom.mask_view.mode)
        (halation.mask_view.mode ? hasBloom : hasHalation) = false;

    const auto make = [&]<class Light>(std::unique_ptr<Light>& light, bool exists) {
        light =
            exists ? std::make_unique<Light>(get_command_queue(), state(), get_wait_completed()) : nullptr;
    };
    make(m_halation, hasHalation);
    make(m_bloom, hasBloom);
    // These kernels are private to this one, so it has to hand on the viewport and the picture.
    for (LightKernel* const light : lights()) {
        light->set_viewport(get_viewport());
        light->begin(picture);
    }
}

std::vector<LightKernel*> HalationBloomMixer::lights() const {
    std::vector<LightKernel*> lights = {m_halation.get(), m_bloom.get()};
    std::erase(lights, nullptr);
    return lights;
}

int HalationBloomMixer::margin() const {
    int margin = 0;
    // Both look at the same source, neither at the other's result, so the wider margin serves
    // both.
    for (const LightKernel* const light : lights())
        margin = std::max(margin, light->margin());
    return margin;
}

std::size_t HalationBloomMixer::memory(std::size_t strip) const {
    std::size_t memory = 0;
    for (const LightKernel* const light : lights())
        memory += light->memory(strip);
    return memory;
}

void HalationBloomMixer::look(const cv::Rect& part) {
    for (LightKernel* const light : lights()) {
        light->set_source(get_source());
        light->set_first_pixel(place().first);
        light->look(part);
        // Lets go of the strip, which the kernel would otherwise hold after its turn.
        light->set_source({});
    }
}

void HalationBloomMixer::work() {
    if (lights().empty())
        return pass();
    lay_light(m_halation ? m_halation->light() : PictureBuffer(),
              m_bloom ? m_bloom->light() : PictureBuffer());
}

} // namespace orvitone
