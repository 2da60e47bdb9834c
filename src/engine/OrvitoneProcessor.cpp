#include "engine/OrvitoneProcessor.h"

#include "app/AppRuntime.h"
#include "app/Log.h"
#include "app/Platform.h"
#include "app/Stopwatch.h"
#include "engine/Tiles.h"
#include "film/FilmProfile.h"
#include "gpu/HistogramImage.h"
#include "imageio/PixelConversions.h"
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

std::atomic<int> probedMaxTexSize = 0;

TextureDesc descOf(cv::Size size) {
    return TextureDesc::scratch(size.width, size.height);
}

math::float2 toFloats(cv::Size_<float> size) {
    return {size.width, size.height};
}

/// What every pass does before it works with the state.
State prepare(const State& state) {
    DeviceManager::instance().applySharedMemoryPreference();
    State current = state;
    refreshProfiles(current);
    return current;
}

std::string findProfileFault(CommandQueue queue, const State& state) {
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
    const bool needsNoFile = std::ranges::count(outputMediaBuiltinList(), medium.id, &OutputMediaLut::id) > 0;
    if (state.print_options.enabled && !needsNoFile && !isReadable(medium))
        return tell("print", medium.id);
    return {};
}

/// Float RGBA for CV_32F, else BGR.
cv::Mat runFilm(CommandQueue queue, const State& state, const cv::Mat& image,
                std::shared_ptr<const ViewPortHolder> viewport, int depth) {
    cv::Mat output(image.size(), CV_MAKETYPE(depth, depth == CV_32F ? 4 : 3));
    // Also after a failure: kernels that were started still use the pixels of both pictures.
    const auto finish = qScopeGuard([queue] { clFinish(queue); });
    const PictureRows result(queue, output);
    processor::Film(queue, state, PictureRows(queue, image), result, std::move(viewport)).process();
    if (clFinish(queue) != CL_SUCCESS)
        throw std::runtime_error("The command queue failed");
    if (const Error error = result.give_to_host())
        throw std::runtime_error(error.message());
    return output;
}

cv::Mat processTile(CommandQueue queue, const State& state, const cv::Mat& image, const cv::Rect& area) {
    const auto width = static_cast<float>(image.cols), height = static_cast<float>(image.rows);
    const auto viewport = std::make_shared<const ViewPortHolder>(
        math::float2{static_cast<float>(area.x) / width, static_cast<float>(area.y) / height},
        math::float2{static_cast<float>(area.width) / width, static_cast<float>(area.height) / height},
        toFloats(image.size()), toFloats(area.size()));
    return runFilm(queue, state, image(area), viewport, CV_32F);
}

cv::Mat fromFloats(const cv::Mat& rgba, int depth) {
    if (depth == CV_32F)
        return rgba;
    cv::Mat bgr;
    depth == CV_8U ? rgba_float_to_bgr8(bgr, rgba) : rgba_float_to_bgr16(bgr, rgba);
    return bgr;
}
} // namespace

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

bool exceedsMaxTexture(int width, int height) {
    return probedMaxTexSize > 0 && std::max(width, height) > probedMaxTexSize;
}

/// To the user, if it is the first since the last edit.
void OrvitoneProcessor::fail(const char* text, const std::string& what, const std::string& reason) {
    Logger::log(LogLevel::Error, category, what.c_str(), reason);
    m_failure = text;
    logProcessingErrorQuiet(text);
}

OrvitoneProcessor::OrvitoneProcessor(const cv::Mat& image, CommandQueue queue)
    : m_image(image)
    , m_ownQueue(queue ? DeviceManager::Queue() : DeviceManager::instance().getCommandQueue())
    , m_queue(queue ? queue : m_ownQueue)
    , m_tiled(exceedsMaxTexture(image.cols, image.rows)) {
    CV_Assert(!image.empty() &&
              (image.type() == CV_32FC4 || image.type() == CV_8UC3 || image.type() == CV_16UC3));
    Logger::log(LogLevel::DevDebug, category, "init: image", image.cols, "x", image.rows,
                m_tiled ? "tiled" : "");
}

bool OrvitoneProcessor::fitsMemory(const State& state) {
    // Copies of the whole picture: a film gate works with two and a mask, the gate weave with two.
    const double copies = state.overscan.enabled ? 2.5 : state.gate_weave.enabled ? 2 : 1;
    const double needed = copies * static_cast<double>(descOf(m_image.size()).length());
    const auto available = static_cast<double>(availableMemory());
    if (needed > available)
        fail(tooLarge, "Failed to film process:",
             cv::format("%.0f MB are needed, %.0f MB are free", needed / 1e6, available / 1e6));
    return needed <= available;
}

void OrvitoneProcessor::filmProcess(const State& state, int depth) {
    if (m_tiled)
        filmProcessTiled(state, depth);
    else
        process(state, nullptr, "fullframe", depth);
}

void OrvitoneProcessor::filmProcess(const State& state, const ViewPortHolder& viewport, int depth) {
    process(state, std::make_shared<const ViewPortHolder>(viewport), "viewported", depth);
}

void OrvitoneProcessor::process(const State& state, std::shared_ptr<const ViewPortHolder> viewport,
                                const char* pass, int depth) {
    const std::string name = std::string("filmProcess ") + pass;
    m_output.release();
    if (!AppRuntime::instance().canProcess() || !m_queue)
        return;
    Logger::log(LogLevel::DevDebug, category, (name + ":").c_str(), m_image.cols, "x", m_image.rows);
    const Stopwatch time(name, true);
    const State current = prepare(state);
    if (!fitsMemory(current))
        return;
    const std::string what = std::string("Failed to film process (") + pass + ")";
    try {
        m_output = runFilm(m_queue, current, m_image, std::move(viewport), depth);
        m_profileFault = findProfileFault(m_queue, current);
        Logger::log(LogLevel::DevDebug, category, (name + " done:").c_str(), time.elapsedMs(), "ms");
    } catch (const texture::memory_exception& error) {
        fail(tooLarge, what, error.what());
    } catch (const std::exception& error) {
        fail(gpuFailed, what, error.what());
    }
}

void OrvitoneProcessor::filmProcessTiled(const State& state, int depth) {
    m_output.release();
    if (!AppRuntime::instance().canProcess())
        return;
    const int tileSize = computeTileSize(m_image.size(), probedMaxTexSize);
    if (tileSize <= 0) {
        Logger::log(LogLevel::Error, category, "filmProcessTiled: GPU max texture", probedMaxTexSize,
                    "is too small to host the halo (kMargin =", tileMargin, ")");
        return;
    }
    const Stopwatch time("filmProcessTiled", true);
    const State current = prepare(state);
    if (!fitsMemory(current))
        return;
    const std::vector<Tile> tiles = makeTiles(m_image.size(), tileSize);
    cv::Mat output(m_image.size(), CV_32FC4);
    for (const Tile& tile : tiles) {
        const auto failed = [&](const char* text, const std::exception& error) {
            fail(text, cv::format("filmProcessTiled: failed at tile %d %d", tile.area.x, tile.area.y),
                 error.what());
        };
        try {
            blendTile(output, processTile(m_queue, current, m_image, tile.withMargin), tile);
        } catch (const texture::memory_exception& error) {
            return failed("A memory allocation error has occurred while tiling.", error);
        } catch (const std::exception& error) {
            return failed(gpuFailed, error);
        }
    }
    m_profileFault = findProfileFault(m_queue, current);
    m_output = fromFloats(output, depth);
    Logger::log(LogLevel::DevDebug, category, "filmProcessTiled done:", tiles.size(), "tiles in",
                time.elapsedMs(), "ms");
}

void OrvitoneProcessor::computeHistogram() {
    if (m_output.type() != CV_32FC4 || m_tiled)
        return;
    HistogramImage::Options options;
    options.transform.enabled = true;
    const auto picture = TextureHolder::Make(m_queue, descOf(m_output.size()), m_output.data);
    HistogramImage histogram(m_queue, picture, options, true);
    histogram.process();
    m_histogram = histogram.get_histogram();
}
