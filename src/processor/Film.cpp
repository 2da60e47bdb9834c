/*
 * Lines up the stages that turn a picture into film, in the order the picture passes through them.
 * The constructor adds the look, then the output stages, and ends with update(), which applies the
 * state to them. A stage is added with a build flag, read once, and a condition on State that
 * decides whether it works. Colours are decoded before the look and encoded after it, and the
 * overlays get a round trip of their own.
 */
#include "processor/Film.h"

#include "processor/CAReduction.h"
#include "processor/CameraProfile.h"
#include "processor/ColorHead.h"
#include "processor/FalseColors.h"
#include "processor/FilmCompression.h"
#include "processor/FilmDamage.h"
#include "processor/FilmExpand.h"
#include "processor/FilmPrint.h"
#include "processor/FilmProfile.h"
#include "processor/FilmSaturation.h"
#include "processor/GateWeave.h"
#include "processor/Grain.h"
#include "processor/HalationBloomMixer.h"
#include "processor/Overscan.h"
#include "processor/SourceBoost.h"
#include "processor/Vignette.h"
#include "processor/WhiteBalance.h"

namespace orvitone::processor {

namespace {
/// Whether the film look needs the picture in the working encoding.
bool hasFilmWork(const State& s) {
    // A reference space other than the input's is reason enough, even with the effects tested
    // before it switched off.
    return s.input.ca_reduction.enabled || s.expand.enabled || s.print_options.enabled ||
           s.print_options.color_head.enabled || s.film.enabled || s.grain_options.enabled ||
           s.bloom_options.enabled || s.halation_options.enabled || s.vignette_options.enabled ||
           s.film_breath.enabled || s.input.space.id != s.input.reference_space.id;
}
bool printsOrBreathes(const State& s) {
    return s.print_options.enabled || s.film_breath.enabled;
}
/// A linear print takes the film's picture as it is, whatever the profile says.
bool normalizes(const State& s) {
    // For this medium the profile's normalize flag isn't read: a film whose profile lacks it is
    // still normalized, but a print without film isn't.
    if (s.print_options.print_media.profile.id == "linear")
        return s.film.enabled;
    return s.film.profile.normalize && (s.film.enabled || s.print_options.enabled);
}
bool hasOverlay(const State& s) {
    // Both flags count, because the transforms around the overlays are built when either overlay
    // is; an enabled overlay without a stage would otherwise cause a round trip for nothing.
    return (s.output.false_colors.build && s.output.false_colors.enabled) ||
           (s.output.clipping_colors.build && s.output.clipping_colors.enabled);
}
} // namespace

void Film::addLook(const State& state) {
    const states::Input& input = state.input;
    const states::Print& print = state.print_options;
    const bool encodes = input.build || input.camera.build;

    // Opens the bracket that the last transform of addLook() closes. Both ask hasFilmWork(), but
    // each follows the space_active flag of its own side.
    transform(
        encodes, [](const State& s) { return hasFilmWork(s) && s.input.space_active; }, input.space,
        ORVT_Inverse);
    stage<SourceBoost>(state, input.build && input.camera.build,
                       [](const State& s) { return s.input.enabled; });
    stage<CameraProfileKernel>(state, input.build && input.camera.build, [](const State& s) {
        return s.input.space.type == ORVT_Camera && s.input.camera.enabled;
    });
    stage<CAReductionKernel>(state, input.build && input.ca_reduction.build,
                             [](const State& s) { return s.input.ca_reduction.enabled; });
    stage<WBKernel>(state, input.build, [](const State& s) { return s.input.enabled; });
    stage<FilmCompression>(state, state.film_compression.build,
                           [](const State& s) { return s.film_compression.enabled; });
    stage<HalationBloomMixer>(
        state, state.halation_options.build || state.bloom_options.build,
        [](const State& s) { return s.halation_options.enabled || s.bloom_options.enabled; });
    // With a film gate the vignette lies within its window, where the gate's stage draws it.
    stage<VignetteKernel>(state, state.vignette_options.build,
                          [](const State& s) { return s.vignette_options.enabled && !s.overscan.enabled; });
    const auto overscan =
        stage<OverscanKernel>(state, state.overscan.build, [](const State& s) { return s.overscan.enabled; });
    // Both grain stages are built together and exclude each other by type, so that an update can
    // switch between them; with a type other than 0 or 1 neither works.
    const auto grain = stage<FilmGrainKernel>(state, state.grain_options.build, [](const State& s) {
        return s.grain_options.enabled && s.grain_options.type == 0;
    });
    stage<ScanGrainKernel>(state, state.grain_options.build, [](const State& s) {
        return s.grain_options.enabled && s.grain_options.type == 1;
    });
    stage<FilmPrintKernel>(state, print.build, printsOrBreathes);
    stage<FilmNormalizeKernel>(state, state.film.build, normalizes);
    stage<FilmProfileKernel>(state, state.film.build, [](const State& s) { return s.film.enabled; });
    const bool hasMedium = print.build && print.print_media.build;
    stage<FilmPrintProfileKernel>(state, hasMedium, [](const State& s) {
        return s.print_options.enabled && s.print_options.print_media.profile.is_exist;
    });
    transform(
        hasMedium,
        [](const State& s) { return s.print_options.enabled && s.print_options.cineon_print_space; },
        cineonPrintLogSpace(), ORVT_Inverse);
    stage<FilmExpandKernel>(state, state.expand.build, [](const State& s) { return s.expand.enabled; });
    // Film breath also needs this stage, even with the colour head itself off.
    const auto colorHead =
        stage<ColorHeadKernel>(state, print.color_head.build || state.film_breath.build, [](const State& s) {
            return s.print_options.color_head.enabled || s.film_breath.enabled;
        });
    const auto damage = stage<FilmDamageKernel>(state, state.film_damage.build,
                                                [](const State& s) { return s.film_damage.enabled; });
    stage<FilmSaturationKernel>(state, print.build || state.film_breath.build, printsOrBreathes);
    transform(
        encodes, [](const State& s) { return hasFilmWork(s) && s.output.space_active; }, input.space,
        ORVT_Forward);
    // Comes last because the receivers are created after the overscan stage. An entry may be null
    // where its stage wasn't built.
    if (overscan)
        overscan->set_gate_receivers({grain, colorHead, damage});
}

void Film::addOutput(const State& state) {
    const states::Output& output = state.output;
    // An overlay alone isn't enough: without an input or camera part, the overlays take the
    // picture as it comes.
    const bool encodes = (output.false_colors.build || output.clipping_colors.build) &&
                         (state.input.build || state.input.camera.build);

    // Its condition is always true, so once built it keeps working, even if no stage of the look
    // does.
    m_blend = stage<OutputBlendKernel>(
        state, output.build, [](const State&) { return true; }, m_source);
    // After the blend, so that the source's share moves together with the look.
    stage<GateWeaveKernel>(state, state.gate_weave.build,
                           [](const State& s) { return s.gate_weave.enabled; });
    transform(encodes, hasOverlay, state.input.space, ORVT_Inverse);
    stage<FalseColorsKernel>(state, output.false_colors.build,
                             [](const State& s) { return s.output.false_colors.enabled; });
    stage<ClippingColorsKernel>(state, output.clipping_colors.build,
                                [](const State& s) { return s.output.clipping_colors.enabled; });
    transform(encodes, hasOverlay, state.input.space, ORVT_Forward);
}

Film::Film(CommandQueue queue, const State& state, PictureRows source, PictureRows destination,
           std::shared_ptr<const ViewPortHolder> viewport, bool wait_until_completed)
    : StageChain(queue, wait_until_completed)
    , m_source(std::move(source))
    , m_destination(std::move(destination))
    , m_viewport(std::move(viewport)) {
    // Needs the members set: addOutput() hands m_source to the blend, and update() reads
    // m_viewport.
    addLook(state);
    addOutput(state);
    update(state);
}

// m_viewport itself stays, so an update that turns the gate off gives it back to the stages.
void Film::update(const State& state) {
    // With a film gate the picture lies elsewhere in the frame.
    StageChain::update(state, state.overscan.enabled ? nullptr : m_viewport);
}

// The blend got its source when it was built, so it has to be told too; otherwise the look of the
// new picture would be mixed with the old one.
void Film::set_source(PictureRows picture) {
    m_source = std::move(picture);
    if (m_blend)
        m_blend->set_blend_source(m_source);
}

} // namespace orvitone::processor
