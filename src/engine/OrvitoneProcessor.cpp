#include "engine/OrvitoneProcessor.h"

#include "app/AppRuntime.h"
#include "app/Log.h"
#include "app/Stopwatch.h"
#include "engine/Tiles.h"
#include "film/FilmProfile.h"
#include "gpu/HistogramImage.h"
#include "imageio/PixelConversions.h"
#include "processor/Film.h"
#include "processor/ProfileLookup.h"
#include "states/Profiles.h"

using namespace orvitone;

namespace {
constexpr LogCategory category = LogCategory::OrvProc;
constexpr char gpuFailed[] = "A GPU operation error has occurred.";

std::atomic<int> probedMaxTexSize = 0;

TextureDesc descOf(cv::Size size) {
    TextureDesc desc;
    desc.mem_flags = DeviceOnly;
    desc.width = static_cast<std::size_t>(size.width);
    desc.height = static_cast<std::size_t>(size.height);
    return desc;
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
    if (state.film.enabled && !isReadable(film))
        return tell("film", film.id);
    const states::CLutFile& medium = state.print_options.print_media.profile;
    const bool needsNoFile = std::ranges::count(outputMediaBuiltinList(), medium.id, &OutputMediaLut::id) > 0;
    if (state.print_options.enabled && !needsNoFile && !isReadable(medium))
        return tell("print", medium.id);
    return {};
}

void run(processor::Film& film) {
    film.process();
    if (clFinish(film.get_command_queue()) != CL_SUCCESS)
        throw std::runtime_error("The command queue failed");
}

cv::Mat readPixels(const TexturePointer& texture) {
    cv::Mat pixels(static_cast<int>(texture->get_height()), static_cast<int>(texture->get_width()), CV_32FC4);
    if (const Error error = texture->get_contents(pixels.data, texture->get_length()))
        throw std::runtime_error(error.message());
    return pixels;
}

/// The whole of a texture as a picture that must not outlive the access to it.
cv::Mat viewOf(const TextureHolder& texture, void* texels, std::size_t rowPitch) {
    return {static_cast<int>(texture.get_height()), static_cast<int>(texture.get_width()), CV_32FC4, texels,
            rowPitch};
}

TexturePointer upload(CommandQueue queue, const cv::Mat& image) {
    const auto texture = TextureHolder::Make(queue, descOf(image.size()));
    const Error error = texture->write([&](void* texels, std::size_t rowPitch) {
        cv::Mat floats = viewOf(*texture, texels, rowPitch);
        image.type() == CV_32FC4 ? image.copyTo(floats) : mat_to_rgba_float(floats, image);
    });
    if (error)
        throw std::runtime_error(error.message());
    return texture;
}

cv::Mat toBgr(const cv::Mat& floats, int depth) {
    cv::Mat bgr;
    depth == CV_8U ? rgba_float_to_bgr8(bgr, floats) : rgba_float_to_bgr16(bgr, floats);
    return bgr;
}

cv::Mat processTile(CommandQueue queue, const State& state, const cv::Mat& image, const cv::Rect& area) {
    const auto source = upload(queue, image(area));
    const auto destination = TextureHolder::Make(queue, source->get_desc());
    const auto width = static_cast<float>(image.cols), height = static_cast<float>(image.rows);
    const auto viewport = std::make_shared<const ViewPortHolder>(
        math::float2{static_cast<float>(area.x) / width, static_cast<float>(area.y) / height},
        math::float2{static_cast<float>(area.width) / width, static_cast<float>(area.height) / height},
        toFloats(image.size()), toFloats(area.size()));
    processor::Film film(queue, state, source, destination, viewport);
    run(film);
    return readPixels(destination);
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
    , m_size(image.size())
    , m_ownQueue(queue ? DeviceManager::Queue() : DeviceManager::instance().getCommandQueue())
    , m_queue(queue ? queue : m_ownQueue)
    , m_tiled(exceedsMaxTexture(image.cols, image.rows)) {
    CV_Assert(!image.empty() &&
              (image.type() == CV_32FC4 || image.type() == CV_8UC3 || image.type() == CV_16UC3));
    Logger::log(LogLevel::DevDebug, category, "init: image", image.cols, "x", image.rows,
                m_tiled ? "tiled" : "");
    if (m_queue && !m_tiled)
        createTextures();
}

void OrvitoneProcessor::createTextures() {
    DeviceManager::instance().applySharedMemoryPreference();
    try {
        m_source = upload(m_queue, m_image);
        m_destination = TextureHolder::Make(m_queue, m_source->get_desc());
        m_image.release();
    } catch (const std::exception& error) {
        fail("A memory allocation error has occurred. It appears that you are trying to work with an image "
             "that is too large for your hardware to handle.",
             "Failed to create textures", error.what());
    }
}

void OrvitoneProcessor::filmProcess(const State& state, bool makeOutput) {
    if (m_tiled)
        filmProcessTiled(state);
    else
        process(state, nullptr, "fullframe", makeOutput);
}

void OrvitoneProcessor::filmProcess(const State& state, const ViewPortHolder& viewport, bool makeOutput) {
    process(state, std::make_shared<const ViewPortHolder>(viewport), "viewported", makeOutput);
}

void OrvitoneProcessor::process(const State& state, std::shared_ptr<const ViewPortHolder> viewport,
                                const char* pass, bool makeOutput) {
    const std::string name = std::string("filmProcess ") + pass;
    m_output.release();
    m_passed = false;
    if (!AppRuntime::instance().canProcess())
        return;
    if (!m_destination) {
        Logger::log(LogLevel::Error, category, (name + ": null textures, skipping").c_str());
        return;
    }
    Logger::log(LogLevel::DevDebug, category, (name + ": texture").c_str(), m_size.width, "x", m_size.height);
    const Stopwatch time(name, true);
    const State current = prepare(state);
    processor::Film film(m_queue, current, m_source, m_destination, std::move(viewport));
    try {
        run(film);
        m_profileFault = findProfileFault(m_queue, current);
        if (makeOutput)
            m_output = readPixels(m_destination);
        m_passed = true;
        Logger::log(LogLevel::DevDebug, category, (name + " done:").c_str(), time.elapsedMs(), "ms");
    } catch (const std::exception& error) {
        fail(gpuFailed, std::string("Failed to film process (") + pass + ")", error.what());
    }
}

void OrvitoneProcessor::filmProcessTiled(const State& state) {
    m_output.release();
    m_passed = false;
    if (!AppRuntime::instance().canProcess())
        return;
    const int tileSize = computeTileSize(m_size, probedMaxTexSize);
    if (tileSize <= 0) {
        Logger::log(LogLevel::Error, category, "filmProcessTiled: GPU max texture", probedMaxTexSize,
                    "is too small to host the halo (kMargin =", tileMargin, ")");
        return;
    }
    const Stopwatch time("filmProcessTiled", true);
    const State current = prepare(state);
    const std::vector<Tile> tiles = makeTiles(m_size, tileSize);
    cv::Mat output(m_size, CV_32FC4);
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
    m_output = output;
    m_passed = true;
    Logger::log(LogLevel::DevDebug, category, "filmProcessTiled done:", tiles.size(), "tiles in",
                time.elapsedMs(), "ms");
}

cv::Mat OrvitoneProcessor::readBgr(int depth) {
    if (!m_output.empty())
        return toBgr(m_output, depth);
    if (!m_passed)
        return {};
    cv::Mat bgr;
    const Error error = m_destination->read([&](void* texels, std::size_t rowPitch) {
        bgr = toBgr(viewOf(*m_destination, texels, rowPitch), depth);
    });
    if (error)
        fail(gpuFailed, "Failed to read the film's picture", error.message());
    return bgr;
}

void OrvitoneProcessor::computeHistogram() {
    if (!m_passed || m_tiled)
        return;
    HistogramImage::Options options;
    options.transform.enabled = true;
    HistogramImage histogram(m_queue, m_destination, options, true);
    histogram.process();
    m_histogram = histogram.get_histogram();
}
