/*
 * Renders thumbnails of film looks on the background workers. renderPreset takes a resized copy of
 * the source, merges the locked parts into the preset's state and passes both to renderState,
 * which calls back from the worker. Requests that need no film are answered at once on the
 * caller's thread. The number of running renders decides whether canRender lets the next one in,
 * so it has to fall before the callback.
 */
#include "engine/PresetRenderService.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/Log.h"
#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "engine/OrvitoneProcessor.h"
#include "imageio/PixelConversions.h"
#include "imageio/PreviewImage.h"
#include "presets/PresetsManager.h"

using orvitone::State;

namespace {
constexpr LogCategory category = LogCategory::Thumbnail;

/// Spatial effects are made for pictures of full size.
void scaleEffectsForThumbnail(State& state) {
    auto& grain = state.grain_options;
    auto& halation = state.halation_options;
    auto& bloom = state.bloom_options;
    // Finer grain than the finest doesn't reach the picture's edges.
    grain.scale.value = std::max(grain.scale.value * 0.07F, grain.scale.min);
    // Factors, not fixed values: an amount of 50 becomes 3.5 here, and a halation power of 50
    // becomes 5 below.
    grain.amount.value *= 0.07F;
    for (float* value :
         {&halation.local_diffusion.value, &halation.power.value, &halation.global_diffusion.value,
          &halation.opacity.value, &bloom.bloom.diffusion_amount.value, &bloom.bloom.brightness_amplify.value,
          &bloom.impact.value})
        *value *= 0.1F;
}

// Takes the state by value because it changes it. The look is switched on even if the state has it
// off. The returned image shares its pixels by reference count and so outlives the processor.
cv::Mat renderFilm(const cv::Mat& image, State state) {
    state.enabled = true;
    scaleEffectsForThumbnail(state);
    try {
        OrvitoneProcessor processor(image);
        processor.filmProcess(state);
        return processor.outputImage();
    } catch (const std::exception& error) {
        // Errors within the pass are caught by the processor itself and give an empty image; this
        // handles what its constructor throws, such as for an unsupported pixel type.
        Logger::log(LogLevel::Error, category, "Film process error:", error.what());
        return {};
    }
}
} // namespace

void keepLockedParts(State& preset, const State& current) {
    const UIState::Editor::Tools& tools = uiState().editor.tools;
    if (tools.sourceLocked)
        preset.input = current.input;
    if (tools.filmDamageLocked)
        preset.film_damage = current.film_damage;
    if (tools.overscanLocked)
        preset.overscan = current.overscan;
    // Done whether or not the film damage is locked, since this belongs to the image and not to
    // the look.
    preset.film_damage.keepSeedOf(current.film_damage);
}

PresetRenderService& PresetRenderService::instance() {
    static PresetRenderService service;
    return service;
}

bool PresetRenderService::canRender() const {
    return m_runningRenders == 0 && !AppRuntime::instance().isShuttingDown() &&
           AppRuntime::instance().canProcess();
}

void PresetRenderService::setSource(const cv::Mat& image) {
    m_source = image;
    // The cached sizes were made from the former source and would go on showing it.
    m_resized.clear();
}

void PresetRenderService::renderState(const cv::Mat& image, const State& state, const RenderCallback& done) {
    if (image.empty()) {
        Logger::log(LogLevel::Error, category, "Input image is null (render state)");
        return;
    }
    // Counted on the caller's thread, so canRender is false before the worker has even begun.
    ++m_runningRenders;
    // Serves as a guard: the deleter lowers the count when the last holder lets go. That covers
    // the early return at shutdown, and a start that throws, as well as a finished render.
    std::shared_ptr<void> running(this, [this](void*) { --m_runningRenders; });
    Logger::log(LogLevel::Debug, category, "renderState:", image.cols, "x", image.rows,
                "works:", m_runningRenders);
    BackgroundWorkers::instance().start([running = std::move(running), image, state, done]() mutable {
        if (AppRuntime::instance().isShuttingDown())
            return;
        const cv::Mat film = renderFilm(image, state);
        running.reset(); // who is told may ask for the next one at once
        done(film);
    });
}

// A missing preset or source gives an empty picture at once. A preset that shows the unprocessed
// image gets the resized source without a film pass.
void PresetRenderService::renderPreset(const std::string& presetId, QSize size, const RenderCallback& done) {
    Logger::log(LogLevel::Debug, category, "renderPreset:", presetId, size.width(), "x", size.height());
    const PresetEntry* const preset = PresetsManager::instance().findPreset(presetId);
    if (!preset)
        Logger::log(LogLevel::Error, category, "Preset not found", presetId);
    const bool unprocessed = PresetsManager::instance().showsUnprocessedImage(presetId);
    if (preset && !unprocessed && m_source.empty())
        Logger::log(LogLevel::Debug, category, "No current document - can't render preset", presetId);
    if (!preset || m_source.empty())
        return done({});
    // Refers to an entry of m_resized, which lasts until setSource clears the map.
    const cv::Mat& image = resizedSource(size);
    if (unprocessed)
        return done(image);
    // A copy, because the locked parts are written into it and the stored preset must stay as it
    // is.
    State state = preset->state;
    if (const EditSettings* const current = EditManager::instance().currentEditSettings())
        keepLockedParts(state, current->state);
    renderState(image, state, done);
}

const cv::Mat& PresetRenderService::resizedSource(QSize size) {
    const std::pair key(size.width(), size.height());
    if (const auto cached = m_resized.find(key); cached != m_resized.end())
        return cached->second;
    // Cropped and converted once for each size, so that all presets of that size share one float
    // picture until the source changes.
    cv::Mat image = cropResizeCoverCrop(m_source, size.width(), size.height());
    if (image.type() != CV_32FC4)
        mat_to_rgba_float(image, image);
    return m_resized[key] = image;
}
