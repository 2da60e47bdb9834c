#include "processor/Overscan.h"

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
states::Vignette framed(states::Vignette vignette, const Framing& framing, bool isTurned) {
    for (states::RangedValue& value : vignette.gradient)
        value.value *= framing.zoom;
    vignette.position.coord[0] += 2 * framing.windowOffset.x;
    vignette.position.coord[1] += 2 * framing.windowOffset.y;
    if (isTurned)
        vignette.ratio.value = -vignette.ratio.value;
    return vignette;
}

bool hasVignette(const State& state) {
    return state.vignette_options.build && state.vignette_options.enabled;
}

} // namespace

void OverscanKernel::begin(std::array<int, 2> picture) {
    FilmKernel::begin(picture);
    states::Overscan overscan = state().overscan;
    // Stored edits may hold any number, even none.
    overscan.scale.value = std::fmin(std::fmax(overscan.scale.value, overscan.scale.min), overscan.scale.max);
    const bool isTurned = overscan.film_orientation == 1;
    const Extent film = {float(picture[isTurned ? 1 : 0]), float(picture[isTurned ? 0 : 1])};
    const auto* const definition = gateRepository().find(overscan.id);
    set_gate(definition ? makeFilmGate(get_command_queue(), *definition, overscan, film) : FilmGate());
    for (const auto& stage : m_gateReceivers)
        if (stage)
            stage->set_gate(gate());
    if (!gate().pixels)
        return;

    const Framing framing(overscan, *definition);
    m_shift = framing.shift();
    m_zoom = framing.zoom;
    m_vignette = vignetteOf(framed(state().vignette_options, framing, isTurned), region());
    if (!hasVignette(state()))
        m_vignette.opacity = 0;
    m_gain = std::exp2(overscan.exposure + definition->exposure_offset);
}

void OverscanKernel::work() {
    if (gate().pixels)
        m_filmGate.run(CommandEncoder::Size(get_destination()), get_destination(), picture(), gate(), m_shift,
                       m_zoom, m_vignette, m_gain, place().first);
    else if (hasVignette(state()))
        workWithoutGate();
    else
        pass();
}

void OverscanKernel::workWithoutGate() {
    VignetteKernel vignette(get_command_queue(), state(), get_wait_completed());
    vignette.begin(place().picture);
    vignette.set_first_pixel(place().first);
    vignette.set_source(get_source());
    vignette.set_destination(get_destination());
    vignette.work();
}

} // namespace orvitone
