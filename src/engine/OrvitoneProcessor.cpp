/*
 * Runs film passes over one picture on a GPU queue and finds out how large a texture the device
 * can take. Both filmProcess overloads end in process, which drops the last output, refreshes the
 * profiles in a copy of the state, lets runFilm fill a new host image and then looks for profiles
 * that could not be read. Exceptions of the pass end in fail, so a caller sees an empty output
 * instead. computeHistogram works on the stored output and so has to follow a pass that gave
 * floats. The probed texture size is shared by all processors and limits the strips of each pass.
 */
#include "engine/OrvitoneProcessor.h"

#include "app/AppRuntime.h"
#include "app/Log.h"
#include "app/Stopwatch.h"
#include "film/FilmProfile.h"
#include "gpu/HistogramImage.h"
#include "processor/Film.h"
#include "processor/ProfileLookup.h"
#include "states/Profiles.h"

#include <QScopeGuard>

using namespace orvitone;

namespace {
constexpr LogCategory category = LogCategory::OrvProc;
constexpr char gpuFailed[] = "A GPU operation error has occurred.";
constexpr char tooLarge[] = "A memory allocation error has occurred. It appears that you are trying to work "
                            "with an image that is too "
                            "large for your hardware to handle.";

// Zero stands for not probed or unknown; runFilm then sets no limit of its own. Atomic, because
// processors on several threads read it.
std::atomic<int> probedMaxTexSize = 0;

TextureDesc descOf(cv::Size size) {
    return TextureDesc::scratch(size.width, size.height);
}

/// What every pass does before it works with the state.
State prepare(const State& state) {
    DeviceManager::instance().applySharedMemoryPreference();
    // The copy takes the refreshed profiles; the caller's state stays as it was.
    State current = state;
    refreshProfiles(current);
    return current;
}

// Gives the first fault only: when both profiles are unreadable, the user hears of the film and
// not of the print. Parts that are switched off are not looked at.
std::string findProfileFault(CommandQueue queue, const State& state) {
    // A profile that is found but yields no table counts as damaged, just like a missing one.
    const auto isReadable = [&](const states::CLutFile& file) {
        const auto profile = findProfile<FilmProfile>(queue, file);
        return profile && profile->lut(2);
    };
    const auto tell = [](const char* kind, const std::string& id) {
        return std::string("The ") + kind + " profile \"" + id + "\" is missing or damaged.";
    };
    const states::CLutFile& film = state.film.profile;
    if (state.film.enabled && !film.id.empty() && !isReadable(film))
        return tell("film", film.id);
    const states::CLutFile& medium = state.print_options.print_media.profile;
    // Built-in media have no file that could be missing, so they are left out of the check.
    const bool needsNoFile = std::ranges::count(outputMediaBuiltinList(), medium.id, &OutputMediaLut::id) > 0;
    if (state.print_options.enabled && !needsNoFile && !isReadable(medium))
        return tell("print", medium.id);
    return {};
}

/// Float RGBA for CV_32F, else BGR.
cv::Mat runFilm(CommandQueue queue, const State& state, const cv::Mat& image,
                std::shared_ptr<const ViewPortHolder> viewport, int depth) {
    // CV_8U gives CV_8UC3 here, CV_32F gives CV_32FC4. Declared before the guard below, so that
    // when an exception unwinds, the queue is finished before these pixels are freed.
    cv::Mat output(image.size(), CV_MAKETYPE(depth, depth == CV_32F ? 4 : 3));
    // Also after a failure: kernels that were started still use the pixels of both pictures.
    const auto finish = qScopeGuard([queue] { clFinish(queue); });
    const PictureRows result(queue, output);
    processor::Film film(queue, state, PictureRows(queue, image), result, std::move(viewport));
    if (probedMaxTexSize > 0)
        film.limit_strips(probedMaxTexSize);
    film.process();
    // Waits for the queued kernels, so that the rows are complete before they are handed to the
    // host.
    if (clFinish(queue) != CL_SUCCESS)
        throw std::runtime_error("The command queue failed");
    if (const Error error = result.give_to_host())
        throw std::runtime_error(error.message());
    return output;
}

} // namespace

// Tries rising sizes and keeps the last that worked: when 8192 succeeds and 10240 throws, the
// answer is 8192. If even 1024 fails or there is no queue, the value stays 0 and the next call
// probes again.
int probeMaxTexSize() {
    if (probedMaxTexSize > 0)
        return probedMaxTexSize;
    const DeviceManager::Queue queue = DeviceManager::instance().getCommandQueue();
    if (!queue) {
        Logger::log(LogLevel::Error, category, "probeMaxTexSize: no command queue available");
        return 0;
    }
    for (const int size : {1024, 2048, 4096, 6144, 8192, 10240, 12288, 14336, 16384, 20480, 24576, 32768})
        try {
            // Both textures live until the end of the turn, so the second has to fit beside the
            // first.
            const auto first = TextureHolder::Make(queue, descOf({size, size}));
            const auto second = TextureHolder::Make(queue, descOf({size, size}));
            probedMaxTexSize = size;
        } catch (const std::exception& error) {
            Logger::log(LogLevel::DevDebug, category, "probeMaxTexSize: alloc failed at", size, error.what());
            break;
        }
    return probedMaxTexSize;
}

void setMaxTexSize(int size) {
    probedMaxTexSize = size;
}

/// To the user, if it is the first since the last edit.
void OrvitoneProcessor::fail(const char* text, const std::string& what, const std::string& reason) {
    Logger::log(LogLevel::Error, category, what.c_str(), reason);
    m_failure = text;
    logProcessingErrorQuiet(text);
}

// m_ownQueue borrows a queue only when none is given. It has to be initialised before m_queue,
// which may be taken from it.
OrvitoneProcessor::OrvitoneProcessor(const cv::Mat& image, CommandQueue queue)
    : m_image(image)
    , m_ownQueue(queue ? DeviceManager::Queue() : DeviceManager::instance().getCommandQueue())
    , m_queue(queue ? queue : m_ownQueue) {
    CV_Assert(!image.empty() &&
              (image.type() == CV_32FC4 || image.type() == CV_8UC3 || image.type() == CV_16UC3));
    Logger::log(LogLevel::DevDebug, category, "init: image", image.cols, "x", image.rows);
}

void OrvitoneProcessor::filmProcess(const State& state, int depth) {
    process(state, nullptr, "fullframe", depth);
}

// The viewport is copied, so the pass doesn't depend on the caller's object.
void OrvitoneProcessor::filmProcess(const State& state, const ViewPortHolder& viewport, int depth) {
    process(state, std::make_shared<const ViewPortHolder>(viewport), "viewported", depth);
}

void OrvitoneProcessor::process(const State& state, std::shared_ptr<const ViewPortHolder> viewport,
                                const char* pass, int depth) {
    const std::string name = std::string("filmProcess ") + pass;
    // Dropped first, so that no way out leaves an older picture behind. Images that were handed
    // out before keep their pixels, as this gives up only one reference.
    m_output.release();
    if (!AppRuntime::instance().canProcess() || !m_queue)
        return;
    Logger::log(LogLevel::DevDebug, category, (name + ":").c_str(), m_image.cols, "x", m_image.rows);
    const Stopwatch time(name, true);
    const State current = prepare(state);
    const std::string what = std::string("Failed to film process (") + pass + ")";
    try {
        m_output = runFilm(m_queue, current, m_image, std::move(viewport), depth);
        // An unreadable profile doesn't fail the pass; the picture stays and this text goes with
        // it. An empty result clears the fault of the pass before.
        m_profileFault = findProfileFault(m_queue, current);
        Logger::log(LogLevel::DevDebug, category, (name + " done:").c_str(), time.elapsedMs(), "ms");
    } catch (const texture::memory_exception& error) {
        fail(tooLarge, what, error.what());
    } catch (const std::exception& error) {
        fail(gpuFailed, what, error.what());
    }
}

// After a pass of 8 or 16 bits the histogram keeps its former values.
void OrvitoneProcessor::computeHistogram() {
    if (m_output.type() != CV_32FC4)
        return;
    HistogramImage::Options options;
    options.transform.enabled = true;
    const auto picture = TextureHolder::Make(m_queue, descOf(m_output.size()), m_output.data);
    HistogramImage histogram(m_queue, picture, options, true);
    histogram.process();
    m_histogram = histogram.get_histogram();
}
