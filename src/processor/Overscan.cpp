#include "processor/Overscan.h"

#include "processor/FilmGate.h"
#include "processor/Vignette.h"

#include <cmath>

namespace orvitone {

namespace {

/// How the lens places the picture in the frame window.
struct Framing {
    float zoom;
    math::float2 offset;       ///< that the user chose
    math::float2 windowOffset; ///< of the window from the middle of the film

    Framing(const states::Overscan& overscan, const OverscanBundleDefinition& gate)
        : zoom(std::max(overscan.lens_zoom.mapped(true), 0.001f))
        , offset{overscan.offset_x.mapped(), overscan.offset_y.mapped()} {
        if (overscan.film_orientation == 1)
            std::swap(offset.x, offset.y);
        const auto [x, y] = gate.frame_centre();
        // The larger the gate, the less of the film beside the window is in view.
        const float inView = 1 - share_of_range(overscan.scale);
        windowOffset = {inView * (overscan.flip ? 0.5f - x : x - 0.5f), y - 0.5f};
    }

    math::float2 shift() const { return {-offset.x - windowOffset.x, -offset.y - windowOffset.y}; }
};

/// The vignette stays in the frame window and shrinks with the picture.
State framedVignette(State state, const Framing& framing) {
    states::Vignette& vignette = state.vignette_options;
    for (states::RangedValue& value : vignette.gradient)
        value.value *= framing.zoom;
    vignette.position.coord[0] += 2 * framing.windowOffset.x;
    vignette.position.coord[1] += 2 * framing.windowOffset.y;
    if (state.overscan.film_orientation == 1)
        vignette.ratio.value = -vignette.ratio.value;
    return state;
}

bool hasVignette(const State& state) {
    return state.vignette_options.build && state.vignette_options.enabled;
}

} // namespace

void OverscanKernel::processWithoutGate() {
    if (hasVignette(state()))
        VignetteKernel(get_command_queue(), state(), get_wait_completed())
            .process(get_source(), get_destination());
    else
        pass();
}

void OverscanKernel::work() {
    const CommandQueue queue = get_command_queue();
    states::Overscan overscan = state().overscan;
    // Stored edits may hold any number, even none.
    overscan.scale.value = std::fmin(std::fmax(overscan.scale.value, overscan.scale.min), overscan.scale.max);
    const bool vertical = overscan.film_orientation == 1;
    TextureDesc desc = get_destination()->get_desc();
    desc.mem_flags = DeviceOnly;
    if (vertical)
        std::swap(desc.width, desc.height);
    const CommandEncoder::Size size(desc.width, desc.height);

    const auto* definition = gateRepository().find(overscan.id);
    const FilmGate gate =
        definition ? makeFilmGate(queue, *definition, overscan, {float(desc.width), float(desc.height)})
                   : FilmGate{};
    if (!gate.pixels)
        return processWithoutGate();

    const Framing framing(overscan, *definition);
    const TexturePointer picture = TextureHolder::Make(queue, desc);
    m_transform.run(size,
                    vertical ? TextureHolder::Rotate90(get_source(), RotateCounterClockwise) : get_source(),
                    picture, framing.shift(), framing.zoom);
    if (hasVignette(state()))
        VignetteKernel(queue, framedVignette(state(), framing), get_wait_completed())
            .process(picture, picture);

    const TexturePointer output = vertical ? TextureHolder::Make(queue, desc) : get_destination();
    desc.pixel_format = TextureDesc::HalfFloat;
    TexturePointer mask = TextureHolder::Make(queue, desc);
    run(size, picture, output, mask, gate.pixels, std::array{gate.width, gate.height},
        std::exp2(overscan.exposure + definition->exposure_offset));

    if (vertical) {
        Function(queue, "kernel_rotate90", get_wait_completed())
            .run(CommandEncoder::Size(get_destination()), output, get_destination(), RotateClockwise);
        mask = TextureHolder::Rotate90(mask, RotateClockwise);
    }
    for (const auto& stage : m_maskReceivers)
        if (stage)
            stage->set_overscan_mask(mask);
}

} // namespace orvitone
