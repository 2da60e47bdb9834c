/*
 * Turns one image file and its edit settings into the pictures of an editor: the visible part and
 * the full frame, each before and after the film. Sequences of steps load, crop, render the
 * viewport and then the full frame; each starts the next, and a change enters at the first step
 * that it puts out of date. They share the settings, the pictures and some counters under one
 * lock. Edit numbers travel with the pictures to tell which edit they show, while generation
 * numbers keep an outdated RAW development from replacing a newer one.
 */
#include "engine/Renderer.h"

#include "app/AppRuntime.h"
#include "app/Log.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "engine/OrvitoneProcessor.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageTransforms.h"
#include "imageio/PixelConversions.h"
#include "imageio/PreviewImage.h"

#include <QScopeGuard>
#include <cmath>
#include <opencv2/imgproc.hpp>
#include <semaphore>

namespace {
constexpr LogCategory category = LogCategory::Renderer;
constexpr int decoderThreads = 8;
constexpr int previewSide = 1000;
/// Smaller parts don't show the film.
constexpr int minFilmSide = 51;
/// No smaller sizes of a full frame are needed.
constexpr int smallestFullframe = 1000;
/// While a slider moves, a full frame would keep the visible part waiting for the GPU.
constexpr std::chrono::milliseconds restTime(200);

// Work that takes much memory and can't be interrupted; images that were left quickly must not pile up in it.
std::counting_semaphore<4> decoders(4);
// Shared by all renderers, so only one full frame goes through the film at a time, whichever image
// it belongs to.
std::mutex fullframePass;

template <class... Values>
void trace(const char* message, const Values&... values) {
    Logger::log(LogLevel::DevDebug, category, message, values...);
}

/// Empty when it fails.
cv::Mat convertColors(const cv::Mat& image, const IccProfile& from, const IccProfile& to) {
    // The result may share its pixels with the input, so callers must not write into it.
    if (from == to || image.empty())
        return image;
    cv::Mat converted;
    // A part cut from a wider picture has gaps between its rows; the clone closes them, so that
    // the transform gets one solid block.
    const cv::Mat source = image.isContinuous() ? image : image.clone();
    return iccTransformParallel(source, from, converted, to) ? converted : cv::Mat();
}

cv::Mat toDisplay(const cv::Mat& image) {
    IccProfileManager& profiles = IccProfileManager::instance();
    return convertColors(image, profiles.defaultProfile(), profiles.currentDisplayProfile());
}

/// The visible part, on whose pixels the film works; empty when there is none.
cv::Mat cutOut(const cv::Mat& picture, const Viewport& viewport) {
    // Only logs; the return follows below, together with that for an empty picture.
    if (viewport.deviceSize.empty())
        trace("Invalid viewport, skipping");
    if (viewport.deviceSize.empty() || picture.empty())
        return {};
    const cv::Rect& rect = viewport.rect;
    // The intersection equals the rectangle only if that lies wholly inside. In a picture 1000
    // wide, x = 900 with a width of 200 leaves 100 and is refused.
    if (rect.empty() || (rect & cv::Rect({}, picture.size())) != rect) {
        Logger::log(LogLevel::Warning, category, "Viewport out of bounds. Image:", picture.cols, "x",
                    picture.rows, "Rect: x=", rect.x, "y=", rect.y, "w=", rect.width, "h=", rect.height);
        return {};
    }
    trace("makeViewportedSource: source", picture.cols, "x", picture.rows, "-> viewport",
          viewport.deviceSize.width, "x", viewport.deviceSize.height);
    // Still a view onto the picture's pixels. At a scale of 2, a part of 400 x 300 stays that size
    // for the film, and enlarge later makes 800 x 600 of it.
    cv::Mat region = picture(rect);
    if (viewport.scale <= 1)
        cv::resize(region, region, viewport.deviceSize, 0, 0, cv::INTER_AREA);
    return region;
}

/// A film gate frames the whole picture: a part of it would get a gate of its own. So the whole picture takes
/// the part's place, in as many pixels, until the full frame is there.
Viewport viewportForFilm(const Viewport& shown, const orvitone::State& state) {
    const cv::Size whole = shown.imageSize;
    // A view of the whole picture may be rounded down.
    const bool showsWhole = shown.rect.width + 1 >= whole.width && shown.rect.height + 1 >= whole.height;
    if (!state.overscan.enabled || showsWhole || shown.deviceSize.empty())
        return shown;
    const double pixels = static_cast<double>(whole.width) * whole.height;
    // Keeps the pixel count of the view, not its shape. For a picture of 6000 x 4000 and a view of
    // 1000 x 960 the scale is the root of 0.04, so 0.2, which gives 1200 x 800. It never goes
    // above 1, so nothing is enlarged.
    const double scale = std::min(
        1.0, std::sqrt(static_cast<double>(shown.deviceSize.width) * shown.deviceSize.height / pixels));
    // A very narrow picture still keeps one pixel at each side.
    const auto length = [scale](int side) { return std::max(1, static_cast<int>(std::lrint(side * scale))); };
    // The rectangle covers the whole picture, both in pixels and as a fraction. With a scale of at
    // most 1, cutOut shrinks it and enlarge leaves it alone.
    return {whole,
            {{}, whole},
            {0, 0, 1, 1},
            {length(whole.width), length(whole.height)},
            static_cast<float>(scale)};
}

/// When zoomed in, pictures are enlarged after all other work.
cv::Mat enlarge(const cv::Mat& image, const Viewport& viewport) {
    if (viewport.scale <= 1 || image.empty())
        return image;
    cv::Mat enlarged;
    cv::resize(image, enlarged, viewport.deviceSize, 0, 0, cv::INTER_LINEAR);
    return enlarged;
}

// Halves the picture until its longer side is at most smallestFullframe, largest first: 5000 x
// 3000 is followed by 2500 x 1500, 1250 x 750 and 625 x 375. An empty picture gives an empty list.
std::vector<QImage> makeSizes(cv::Mat picture) {
    std::vector<QImage> sizes;
    while (!picture.empty()) {
        sizes.push_back(mat_to_qimage(picture));
        if (std::max(picture.cols, picture.rows) <= smallestFullframe)
            break;
        cv::Mat half;
        cv::resize(picture, half, {}, 0.5, 0.5, cv::INTER_AREA);
        picture = half;
    }
    return sizes;
}

/// Empty when the work fails.
template <class Render>
cv::Mat renderOrLog(const char* failure, const cv::Mat& source, Render render) {
    // An exception ends here as an empty picture, which the display steps skip, so the one shown
    // before stays.
    try {
        return render();
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, category, failure, error.what(), "image:", source.cols, "x",
                    source.rows);
        return {};
    }
}
} // namespace

// The loader gets the address of m_loaderSettings: it reads its settings there and writes what it
// finds in the file there too. Loading is scheduled in the body, when all members exist. If there
// is no loader for the file, the report comes from within the constructor.
Renderer::Renderer(std::string path, const EditSettings& settings, Report report)
    : m_path(std::move(path))
    , m_sourceKind(classifyImageFile(m_path, settings.raw_mode))
    , m_report(std::move(report))
    , m_loaderSettings(settings)
    , m_loader(makeUniLoader(m_path, &m_loaderSettings, true,
                             !SettingsStore::instance().settings.system.prefer8BitProcessing, decoderThreads))
    , m_settings(settings)
    , m_givenSource(settings.source)
    , m_fullframeSequence({{MakeFullframe, [this] { makeFullframe(); }}})
    , m_viewportSequence({{MakeViewportedSource, [this] { makeViewportedSource(); }},
                          {ViewportSourceToDisplay, [this] { viewportSourceToDisplay(); }},
                          {RenderViewported, [this] { renderViewported(); }},
                          {ViewportRenderedToDisplay, [this] { viewportRenderedToDisplay(); }},
                          {StartFullframe, [this] { startFullframe(); }}})
    , m_cropSequence({{ApplyCrop, [this] { applyCrop(); }}, {PrepareCropped, [this] { prepareCropped(); }}})
    , m_fullLoaderSequence(
          {{LoadSource, [this] { loadFullSize(); }}, {PostLoad, [this] { rawProcessFull(); }}})
    , m_loaderSequence({{LoadSource, [this] { loadSource(); }}, {PostLoad, [this] { postLoad(); }}}) {
    AppRuntime::instance().clearHoldFlag();
    if (m_loader)
        m_loaderSequence.schedule(LoadSource);
    else
        m_report(RenderProduct::None);
}

Renderer::~Renderer() {
    // From the first sequence of the chain to the last, as each may schedule those after it.
    for (Sequencer* sequence : {&m_loaderSequence, &m_fullLoaderSequence, &m_cropSequence,
                                &m_viewportSequence, &m_fullframeSequence})
        sequence->stop();
    Pictures dropped; // after the lock is left
    const std::lock_guard lock(m_lock);
    // Work that is still under way looks at this flag: decode skips its task, awaitRest gives up,
    // and develop and renderFilm no longer store their pictures.
    m_stopped = true;
    m_changed.notify_all();
    std::swap(m_pictures, dropped);
}

// Takes over the settings and starts work at the first step that the change affects.
void Renderer::setEditSettings(const EditSettings& settings) {
    AppRuntime::instance().clearHoldFlag();
    const ChangeLevel changed = settings.changeLevel;
    {
        const std::lock_guard lock(m_lock);
        // Settings that were made before the file was read name no profile, or one that may be out of date.
        const bool isChosen = std::exchange(m_givenSource, settings.source) != settings.source &&
                              !settings.source.icc_profile.empty();
        // Compared with what was given last time, not with what is in use. Unless a newly given
        // source names a profile, the source that the loader has filled in stays.
        SourceSettings source = isChosen ? settings.source : m_settings.source;
        m_settings = settings;
        m_settings.source = std::move(source);
        // Raised under the same lock as the settings are stored, so that develop copies a matching
        // pair.
        if (changed == RAW_PROCESS)
            ++m_rawGeneration;
    }
    switch (changed) {
    // The settings are kept, but no work starts.
    case LOAD:
        break;
    case RAW_PROCESS:
        if (m_loader)
            m_loaderSequence.schedule(PostLoad);
        // There is a second loader only if the first one gave a reduced image; then both develop
        // again.
        if (read(m_fullLoader))
            m_fullLoaderSequence.schedule(PostLoad);
        break;
    case CROP:
        m_cropSequence.schedule(ApplyCrop);
        break;
    case RASTER_SOURCE:
        // Another source profile leaves the crop as it is, so only the conversion is repeated.
        m_cropSequence.schedule(PrepareCropped);
        break;
    case RENDER_STATE:
        schedulePictures(RenderViewported, MakeFullframeRendered);
        break;
    }
}

// Registers a new edit, notes what the full frame owes and starts the viewport's sequence at the
// given step or an earlier one.
void Renderer::schedulePictures(Step firstOfViewport, Step firstOfFullframe) {
    {
        const std::lock_guard lock(m_lock);
        ++m_edit;
        if (firstOfFullframe == MakeFullframeSource)
            m_sourceEdit = m_edit;
        // Keeps the earliest step that is still owed. When a new source is waiting and a slider
        // then asks for the film only, the source is made all the same. This relies on the steps
        // being declared in working order.
        m_fullframeStep = std::min(firstOfFullframe, m_fullframeStep.value_or(firstOfFullframe));
        // Switching the overscan can change the area that the film works on, and storeViewport may
        // have put in another view. The present cut-out doesn't fit then and is made anew.
        if (m_pictures.viewSource.viewport != viewportForFilm(m_viewport, m_settings.state))
            firstOfViewport = MakeViewportedSource;
    }
    // Wakes awaitRest, whose rest time starts again with each edit.
    m_changed.notify_all();
    m_viewportSequence.schedule(firstOfViewport);
}

// Starts no work; the next call of schedulePictures notices the difference.
void Renderer::storeViewport(const Viewport& viewport) {
    write(m_viewport, viewport);
}

// Counts as no edit, since a moved view changes nothing in the full frame.
void Renderer::setViewport(const Viewport& viewport) {
    AppRuntime::instance().clearHoldFlag();
    storeViewport(viewport);
    m_viewportSequence.schedule(MakeViewportedSource);
}

void Renderer::refreshDisplay() {
    AppRuntime::instance().clearHoldFlag();
    // The cut-out is in the working profile and can stay; all that was converted for the display
    // is made again.
    schedulePictures(ViewportSourceToDisplay, MakeFullframeSource);
}

bool Renderer::isIdle() const {
    // A run starts the next sequence before it ends, so no work slips past in this order.
    return !m_loaderSequence.isRunning() && !m_fullLoaderSequence.isRunning() &&
           !m_cropSequence.isRunning() && !m_viewportSequence.isRunning() && !m_fullframeSequence.isRunning();
}

void Renderer::decode(UniLoader& loader, void (UniLoader::*work)()) const {
    decoders.acquire();
    const auto release = qScopeGuard([] { decoders.release(); });
    // Asked after the wait for a free place, because the renderer may have been given up
    // meanwhile.
    if (!read(m_stopped))
        (loader.*work)();
}

void Renderer::loadSource() {
    m_loaderSettings = settings();
    // Kept for comparison, because loading may write the source that it finds into
    // m_loaderSettings.
    const SourceSettings before = m_loaderSettings.source;
    decode(*m_loader, &UniLoader::load);
    {
        const std::lock_guard lock(m_lock);
        if (m_settings.source == before) // else the user has just chosen one
            m_settings.source = m_loaderSettings.source;
    }
    const cv::Mat image = m_loader->image();
    Logger::log(LogLevel::Debug, category, "loaded:", m_path, image.cols, "x", image.rows,
                "reduced:", m_loader->isReduced() ? "yes" : "no");
    // A reduced image is developed and shown first, while the full size is loaded in a sequence of
    // its own.
    if (!m_loader->isReduced())
        return;
    if (const auto fullLoader = m_loader->makeFullSizeLoader()) {
        // Settings of its own, since the two loaders may work at the same time.
        fullLoader->setEditSettings(&m_fullLoaderSettings);
        // Has to be stored before the sequence is scheduled, as loadFullSize uses it without
        // asking.
        write(m_fullLoader, fullLoader);
        m_fullLoaderSequence.schedule(LoadSource);
    }
}

void Renderer::postLoad() {
    develop(*m_loader, m_loaderSettings, false);
}

void Renderer::loadFullSize() {
    m_fullLoaderSettings = settings();
    decode(*read(m_fullLoader), &UniLoader::load);
}

void Renderer::rawProcessFull() {
    develop(*read(m_fullLoader), m_fullLoaderSettings, true);
}

// Develops with the newest settings and publishes the image, unless a better one has taken its
// place. Serves the first loader as well as the one for the full size.
void Renderer::develop(UniLoader& loader, EditSettings& loaderSettings, bool fullSize) {
    // Reports on every way out that has no usable image, exceptions included. It is dismissed once
    // there is one, so a result that is merely out of date reports nothing.
    auto reportNone = qScopeGuard([this] { m_report(RenderProduct::None); });
    std::uint64_t generation = 0;
    {
        const std::lock_guard lock(m_lock);
        loaderSettings = m_settings;
        generation = m_rawGeneration;
    }
    decode(loader, &UniLoader::process);
    const cv::Mat image = loader.image();
    trace(fullSize ? "raw process (full):" : "post-load (reduced):", image.cols, "x", image.rows,
          "gen:", generation);
    write(m_loadFault, loader.reason());
    if (loader.failed() || image.empty())
        return trace("post-load: loader had no fresh frame, skipping publish");
    reportNone.dismiss();
    {
        // With the current generation at 5, a full-size image of generation 4 is dropped. A
        // reduced one of generation 4 is dropped only if a full-size image of generation 4 or
        // later is already in place.
        const std::lock_guard lock(m_lock);
        // The full size takes long, and is being made again if it is out of date. Sometimes it still is
        // first.
        if (fullSize ? generation != m_rawGeneration : generation <= m_fullSizeGeneration)
            return trace(fullSize ? "raw process (full) discarded: gen" : "post-load discarded: gen",
                         generation, "vs", m_rawGeneration);
        if (fullSize)
            m_fullSizeGeneration = generation;
        if (!m_stopped)
            m_pictures.loaded = image;
    }
    m_cropSequence.schedule(ApplyCrop);
}

// m_cropped needs no lock, because only the two steps of this sequence use it. Without a crop it
// shares the pixels of the loaded image.
void Renderer::applyCrop() {
    // Let go first, so that it doesn't keep the old picture in memory while the new one is made.
    m_cropped.release();
    const cv::Mat source = loadedSource();
    const CropSettings crop = settings().crop;
    m_cropped = crop.enabled && !source.empty() ? applyAllTransforms(source, crop, true) : source;
}

void Renderer::prepareCropped() {
    auto reportNone = qScopeGuard([this] { m_report(RenderProduct::None); });
    if (m_cropped.empty())
        return Logger::log(LogLevel::Warning, category, "Cropped source is empty");
    trace("prepare cropped:", m_cropped.cols, "x", m_cropped.rows, "-> working ICC");
    const IccProfileManager& profiles = IccProfileManager::instance();
    const std::string name = settings().source.icc_profile;
    // For other kinds of file the fault is cleared.
    write(m_sourceFault, m_sourceKind == ImageFileKind::Raster ? profiles.faultOf(name) : "");
    const cv::Mat working =
        convertColors(m_cropped, profiles.findProfileOrDefault(name), profiles.defaultProfile());
    if (working.empty())
        return logProcessingErrorQuiet("Could not convert the image to the working color profile.");
    // Both pictures are stored before the report and before the next steps, which read them.
    write(m_pictures.preview, cropResizeCoverCrop(working, previewSide, previewSide));
    write(m_pictures.working, working);
    reportNone.dismiss();
    m_report(RenderProduct::CroppedSource);
    schedulePictures(MakeViewportedSource, MakeFullframeSource);
}

void Renderer::makeViewportedSource() {
    // The kept processor holds the old cut-out; renderFilm would go on using its pixels if it
    // stayed.
    write(m_pictures.processor, nullptr);
    // Read before the picture. If both change in between, the number is too old rather than too
    // new, and the change schedules this step again anyway.
    const std::uint64_t edit = read(m_sourceEdit);
    const Viewport viewport = viewportForFilm(read(m_viewport), settings().state);
    write(m_pictures.viewSource, {cutOut(croppedSource(), viewport), viewport, edit});
}

void Renderer::viewportSourceToDisplay() {
    trace("vp ICC source->display");
    const ViewportedMat source = read(m_pictures.viewSource);
    // Converted before it is enlarged, so fewer pixels go through the colour transform.
    const cv::Mat shown = enlarge(toDisplay(source.image), source.viewport);
    if (shown.empty())
        return;
    write(m_pictures.viewSourceDisplay, {mat_to_qimage(shown), source.viewport, source.edit});
    m_report(RenderProduct::ViewportedSource);
}

orvitone::State Renderer::filmState() const {
    orvitone::State state = settings().state;
    // The clipping display is a setting of the program and not of the edits, so it is put in here
    // for the viewport and the full frame alike.
    state.output.clipping_colors.enabled = uiState().settings.clipping;
    return state;
}

// Keeps the processor from one pass to the next as long as the cut-out stays the same, so a moving
// slider needs no new one.
cv::Mat Renderer::renderFilm(const ViewportedMat& source) {
    std::unique_ptr<OrvitoneProcessor> processor;
    {
        // Taken out for the pass, so that the lock isn't held while the GPU works. If the pass
        // throws, the processor is dropped and the next pass makes a new one.
        const std::lock_guard lock(m_lock);
        processor = std::move(m_pictures.processor);
    }
    if (processor)
        trace("renderViewported: reusing cached OrvitoneProcessor");
    else {
        processor = std::make_unique<OrvitoneProcessor>(source.image);
        trace("renderViewported: created OrvitoneProcessor");
    }

    const Viewport& viewport = source.viewport;
    const auto toPair = [](const auto& size) {
        return orvitone::math::float2{static_cast<float>(size.width), static_cast<float>(size.height)};
    };
    processor->filmProcess(filmState(),
                           {{viewport.normRect.x, viewport.normRect.y},
                            toPair(viewport.normRect),
                            toPair(viewport.imageSize),
                            toPair(viewport.deviceSize)},
                           CV_8U);
    const cv::Mat rendered = processor->outputImage();
    // Has to be read before the processor is moved back.
    write(m_profileFault, processor->profileFault());
    const std::lock_guard lock(m_lock);
    // After the destructor has emptied the pictures, nothing may be put back.
    if (!m_stopped)
        m_pictures.processor = std::move(processor);
    return rendered;
}

void Renderer::renderViewported() {
    // Emptied first: when this step skips or fails, the next one finds nothing and the picture
    // shown before stays.
    m_viewRendered = {};
    const std::uint64_t edit = read(m_edit);
    const ViewportedMat source = read(m_pictures.viewSource);
    if (source.image.empty())
        return trace("renderViewported: vp_source mismatch or empty, skipping");
    trace("renderViewported:", source.image.cols, "x", source.image.rows);
    // A part of 50 x 400 is shown without the film, one of 51 x 400 goes through it.
    const cv::Mat rendered =
        std::min(source.image.cols, source.image.rows) < minFilmSide
            ? source.image
            : renderOrLog("Film process error:", source.image, [&] { return renderFilm(source); });
    m_viewRendered = {enlarge(rendered, source.viewport), source.viewport, edit};
}

void Renderer::viewportRenderedToDisplay() {
    trace("vp ICC rendered->display");
    const cv::Mat shown = toDisplay(m_viewRendered.image);
    if (shown.empty())
        return;
    write(m_pictures.viewRenderedDisplay,
          {mat_to_qimage(shown), m_viewRendered.viewport, m_viewRendered.edit});
    m_report(RenderProduct::ViewportedRendered);
}

// Left to a later run if one is awaited, so the full frame follows the last of several quick
// changes. After a mere move of the view nothing is owed and nothing starts.
void Renderer::startFullframe() {
    if (!m_viewportSequence.isAwaited() && read(m_fullframeStep))
        m_fullframeSequence.schedule(MakeFullframe);
}

void Renderer::makeFullframe() {
    // A new source is shown as soon as possible.
    if (read(m_fullframeStep) == MakeFullframeRendered)
        awaitRest();
    std::optional<Step> first;
    {
        const std::lock_guard lock(m_lock);
        // Read and cleared under one lock, so a request that comes later is kept for the next run.
        // It is empty when an earlier run has already done the work.
        first = std::exchange(m_fullframeStep, std::nullopt);
    }
    if (first == MakeFullframeSource)
        makeFullframeSource();
    // The film is also due after a new source, since its picture was made from the old one.
    if (first)
        makeFullframeRendered();
}

// Returns when no edit has come for restTime and the viewport's sequence is at rest, or when the
// renderer is stopped.
void Renderer::awaitRest() {
    do {
        std::unique_lock lock(m_lock);
        // A change wakes the wait and starts it anew; the loop ends when a wait runs out with the
        // number unchanged. Edits at 0, 150 and 300 ms let it end at about 500 ms.
        for (std::uint64_t edit = 0; edit != m_edit && !m_stopped;) {
            edit = m_edit;
            m_changed.wait_for(lock, restTime, [&] { return m_edit != edit || m_stopped; });
        }
    } while (m_viewportSequence.isRunning() && !read(m_stopped));
}

void Renderer::makeFullframeSource() {
    const std::uint64_t edit = read(m_sourceEdit);
    const cv::Mat working = croppedSource();
    trace("makeFullframeSource:", working.cols, "x", working.rows);
    if (const cv::Mat shown = toDisplay(working); !shown.empty())
        write(m_pictures.fullframeSource, {makeSizes(shown), edit});
    // Reported even if the conversion failed; the sizes stored before are still there then.
    m_report(RenderProduct::FullframeSource);
}

cv::Mat Renderer::renderFullframe(const cv::Mat& source) {
    const std::lock_guard oneAtATime(fullframePass);
    // Asked once the turn has come, as the wait for another full frame may have been long.
    if (source.empty() || read(m_stopped))
        return {};
    OrvitoneProcessor processor(source);
    processor.filmProcess(filmState(), CV_8U);
    return processor.outputImage();
}

void Renderer::makeFullframeRendered() {
    // Read before the picture and the film settings, so an edit that comes during the pass is not
    // claimed to be in it.
    const std::uint64_t edit = read(m_edit);
    const cv::Mat working = croppedSource();
    trace("makeFullframeRendered:", working.cols, "x", working.rows);
    const cv::Mat rendered =
        renderOrLog("Fullframe film process error:", working, [&] { return renderFullframe(working); });
    if (const cv::Mat shown = toDisplay(rendered); !shown.empty())
        write(m_pictures.fullframeRendered, {makeSizes(shown), edit});
    m_report(RenderProduct::FullframeRendered);
}
