#include "processor/StageChain.h"

#include "app/Platform.h"
#include "gpu/StreamTransform.h"

#include <algorithm>

namespace orvitone::processor {

namespace {
/// Smaller strips would stay in the cache, but starting a kernel on all cores takes longer than that saves.
constexpr std::size_t cpuStripBytes = 48 << 20;
/// Keeps a graphics card busy, which may have little memory.
constexpr std::size_t cardStripBytes = 32 << 20;
/// On CPU devices, what stages have made of a picture up to this size is kept for the next look at it; for a
/// larger one they work again, as cards always do.
constexpr std::size_t keptBytes = 512 << 20;

constexpr int divideUp(int value, int divisor) {
    return (value + divisor - 1) / divisor;
}

std::size_t bytesOf(cv::Size picture) {
    return static_cast<std::size_t>(picture.width) * static_cast<std::size_t>(picture.height) *
           sizeof(math::float4);
}

/// A part of a line, and the longer one that a strip holds for it.
struct Span {
    int begin, end;
    int heldBegin, heldEnd;
};

/// Parts of about the wanted length. All hold as much, so that they use the same memory.
std::vector<Span> divide(int length, int wanted, int longest, int margin) {
    const int count = length <= std::min(wanted, longest)
                          ? 1
                          : divideUp(length, std::max(std::min(wanted, longest - 2 * margin), 1));
    const int held = std::min(divideUp(length, count) + 2 * margin, length);
    std::vector<Span> spans;
    for (int done = 0; done < length; done = spans.back().end) {
        const int begin = std::clamp(done - margin, 0, length - held), end = begin + held;
        spans.push_back({done, end == length ? length : end - margin, begin, end});
    }
    return spans;
}

/// How far stages see that work one after the other.
template <class Stages>
int marginOf(const Stages& stages) {
    int margin = 0;
    for (const auto* const stage : stages)
        if (stage->sees(Sight::Strip))
            margin += stage->film->margin();
    return margin;
}
} // namespace

StageChain::StageChain(CommandQueue queue, bool wait_until_completed)
    : m_queue(queue)
    , m_wait(wait_until_completed)
    , m_worksInPlace(opencl::Context(queue).reachesTexels()) {
    const CommandEncoder::Size largest = Command(queue).get_max_texture_size(TextureDesc::Texture2D);
    m_longestSide = static_cast<int>(std::min(largest.width, largest.height));
}

void StageChain::transform(bool build, Enabled enabled, const StreamSpace& space,
                           ORVT_TransformDirection direction) {
    if (build)
        m_stages.push_back({std::make_shared<StreamTransform>(m_queue, TexturePointer{}, TexturePointer{},
                                                              space, direction, 1.0f, m_wait),
                            nullptr, enabled});
}

void StageChain::update(const State& state, const std::shared_ptr<const ViewPortHolder>& viewport) {
    for (Stage& stage : m_stages) {
        stage.works = stage.enabled(state);
        if (stage.works && stage.film) {
            stage.film->update(state);
            stage.film->set_viewport(viewport);
        }
    }
}

void StageChain::process(const PictureRows& source, const PictureRows& destination) const {
    const cv::Size size = source.size();
    PictureRows picture = source;
    Stages waiting; // that have still to work on it
    const auto finishIn = [&](const PictureRows& target) {
        runOverStrips(picture, waiting, 0, &target, [&](const TexturePointer& strip, const Window& window) {
            target.store(strip, window.held.tl(), window.part);
        });
        picture = target;
        waiting.clear();
    };
    // The source stays as it is until the end, since the last stages blend with it.
    const auto finishOnDevice = [&] {
        const bool isBuffer = picture.buffer().memory != nullptr;
        if (waiting.empty() && isBuffer)
            return;
        const bool isOverwritten = isBuffer && !(picture == source) && marginOf(waiting) == 0 &&
                                   !waiting.front()->sees(Sight::Whole);
        finishIn(isOverwritten
                     ? picture
                     : PictureRows(PictureBuffer::make(m_queue, static_cast<std::size_t>(size.width),
                                                       static_cast<std::size_t>(size.height))));
    };

    for (const Stage& stage : m_stages)
        if (stage.works && stage.film)
            stage.film->begin({size.width, size.height});
    requireMemory(source, destination);
    for (const Stage& stage : m_stages) {
        if (!stage.works)
            continue;
        if (stage.sees(Sight::Whole) || (stage.sees(Sight::Reduced) && isKept(size) && !waiting.empty()))
            finishOnDevice();
        if (stage.sees(Sight::Reduced))
            runOverStrips(picture, waiting, stage.film->margin(), nullptr,
                          [&](const TexturePointer& strip, const Window& window) {
                              stage.film->set_source(strip);
                              stage.film->set_first_pixel(window.held.tl());
                              stage.film->look(window.part);
                              stage.film->set_source({});
                          });
        waiting.push_back(&stage);
    }
    if (destination == source && !waiting.empty())
        finishOnDevice();
    if (!waiting.empty() || !(picture == destination))
        finishIn(destination);
}

bool StageChain::isKept(cv::Size picture) const {
    return m_worksInPlace && bytesOf(picture) <= keptBytes;
}

void StageChain::requireMemory(const PictureRows& source, const PictureRows& destination) const {
    const cv::Size size = source.size();
    Stages working;
    for (const Stage& stage : m_stages)
        if (stage.works)
            working.push_back(&stage);
    const std::size_t strip = bytesOf(makeWindows(size, marginOf(working)).front().held.size());
    const auto count = [&](Sight sight) {
        return std::ranges::count_if(working, [&](const Stage* stage) { return stage->sees(sight); });
    };
    const auto copies = std::max<std::size_t>(count(Sight::Whole), count(Sight::Reduced) > 0 && isKept(size));
    // Strips take two textures in turn, and have another margin while stages look. Cards have copies of both
    // pictures.
    std::size_t onDevice = 4 * strip + copies * bytesOf(size) + destination.length();
    if (!m_worksInPlace)
        onDevice += source.length();
    for (const Stage* const stage : working)
        if (stage->film)
            onDevice += stage->film->memory(strip);

    const auto require = [](std::uint64_t needed, std::uint64_t available) {
        if (needed > available)
            throw texture::memory_exception(make_error_message(
                "%.0f MB are needed, %.0f MB are free", double(needed) / 1e6, double(available) / 1e6));
    };
    require(onDevice, opencl::availableMemory(m_queue));
    require(destination.length(), availableMemory());
}

std::vector<StageChain::Window> StageChain::makeWindows(cv::Size picture, int margin) const {
    const std::vector<Span> columns = divide(picture.width, picture.width, m_longestSide, margin);
    const int width = columns.front().heldEnd;
    const std::size_t bytes = m_worksInPlace ? cpuStripBytes : cardStripBytes;
    const int rows = static_cast<int>(bytes / (static_cast<std::size_t>(width) * sizeof(math::float4)));
    std::vector<Window> windows;
    for (const Span& y : divide(picture.height, std::max({rows, 4 * margin, 1}), m_longestSide, margin))
        for (const Span& x : columns)
            windows.push_back({{x.heldBegin, y.heldBegin, x.heldEnd - x.heldBegin, y.heldEnd - y.heldBegin},
                               {x.begin, y.begin, x.end - x.begin, y.end - y.begin}});
    return windows;
}

void StageChain::runStage(const Stage& stage, const TexturePointer& source, const TexturePointer& destination,
                          cv::Point first) const {
    stage.kernel->set_source(source);
    stage.kernel->set_destination(destination);
    if (stage.film) {
        stage.film->set_first_pixel(first);
        stage.film->work();
    } else
        stage.kernel->process();
    // The next ones use their memory again.
    stage.kernel->set_source({});
    stage.kernel->set_destination({});
}

void StageChain::runOverStrips(const PictureRows& picture, const Stages& stages, int margin,
                               const PictureRows* target, const TakeStrip& take) const {
    FilmKernel* const reader =
        !stages.empty() && stages.front()->sees(Sight::Whole) ? stages.front()->film : nullptr;
    if (reader)
        reader->set_picture(picture.buffer());
    for (const Window& window : makeWindows(picture.size(), margin + marginOf(stages))) {
        TexturePointer strip = reader ? nullptr : picture.read(m_queue, window.held);
        // The stages work in the target itself if they can.
        TexturePointer result;
        if (m_worksInPlace && target && window.held == window.part && !stages.empty())
            result = target->view(m_queue, window.held);
        const bool isInTarget = result != nullptr;
        for (const Stage* const stage : stages) {
            if (!result || !m_worksInPlace)
                result =
                    TextureHolder::Make(m_queue, TextureDesc::scratch(window.held.width, window.held.height));
            runStage(*stage, strip, result, window.held.tl());
            strip = result;
        }
        if (!isInTarget)
            take(strip, window);
    }
    if (reader)
        reader->set_picture({});
}

} // namespace orvitone::processor
