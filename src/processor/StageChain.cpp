#include "processor/StageChain.h"

#include "gpu/StreamTransform.h"

#include <algorithm>

namespace orvitone::processor {

namespace {
/// Smaller strips would stay in the cache, but starting a kernel on all cores takes longer than that saves.
constexpr std::size_t cpuStripBytes = 48 << 20;
/// Other devices work best on much at once, but may have little memory.
constexpr std::size_t deviceStripBytes = 512 << 20;
/// What stages have made of a picture up to this size is kept for the next look at it; for a larger one they
/// work again.
constexpr std::size_t keptBytes = 512 << 20;

constexpr int divideUp(int value, int divisor) {
    return (value + divisor - 1) / divisor;
}

std::size_t bytesOf(std::array<int, 2> picture) {
    return static_cast<std::size_t>(picture[0]) * static_cast<std::size_t>(picture[1]) * sizeof(math::float4);
}
} // namespace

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
    PictureRows picture = source;
    Stages waiting; // that have still to work on it
    const auto finishIn = [&](const PictureRows& target) {
        runOverStrips(picture, waiting, 0, &target, [&](const TexturePointer& strip, const Window& window) {
            target.store(strip, window.from - window.top, window.from, window.to - window.from);
        });
        picture = target;
        waiting.clear();
    };
    // The source stays as it is until the end, since the last stages blend with it.
    const bool overwritesSource = destination == source;
    PictureRows whole = overwritesSource ? PictureRows() : destination.texture();
    const auto finishInWhole = [&] {
        if (!whole.texture())
            whole = TextureHolder::Make(m_queue, TextureDesc::scratch(source.size()[0], source.size()[1]));
        if (!waiting.empty() || !(picture == whole))
            finishIn(whole);
    };

    for (const Stage& stage : m_stages) {
        if (!stage.works)
            continue;
        if (FilmKernel* const film = stage.film) {
            film->begin(source.size());
            const bool isKept =
                film->sight() == Sight::Reduced && !waiting.empty() && bytesOf(source.size()) <= keptBytes;
            if (film->sight() == Sight::Whole || isKept)
                finishInWhole();
            if (film->sight() == Sight::Whole) {
                film->set_source(whole.texture());
                film->set_destination(whole.texture());
                film->work();
                continue;
            }
            if (film->sight() == Sight::Reduced)
                runOverStrips(picture, waiting, film->margin(), nullptr,
                              [&](const TexturePointer& strip, const Window& window) {
                                  film->set_source(strip);
                                  film->set_first_row(window.top);
                                  film->look({window.from, window.to});
                              });
        }
        waiting.push_back(&stage);
    }
    if (overwritesSource && !waiting.empty())
        finishInWhole();
    if (!waiting.empty() || !(picture == destination))
        finishIn(destination);
}

std::vector<StageChain::Window> StageChain::makeWindows(std::array<int, 2> picture, int margin) const {
    const auto [width, height] = picture;
    const std::size_t bytes = opencl::Context(m_queue).isCpu() ? cpuStripBytes : deviceStripBytes;
    const int fitting = static_cast<int>(bytes / (static_cast<std::size_t>(width) * sizeof(math::float4)));
    const int count = divideUp(height, std::max({fitting, 4 * margin, 1}));
    const int rows = std::min(divideUp(height, count) + 2 * margin, height);

    std::vector<Window> windows;
    for (int done = 0; done < height; done = windows.back().to) {
        // With a margin all have one size, so that they use the same memory.
        const int top = margin ? std::clamp(done - margin, 0, height - rows) : done;
        const int bottom = std::min(top + rows, height);
        windows.push_back({top, bottom, done, bottom == height ? height : bottom - margin});
    }
    return windows;
}

void StageChain::runStage(const Stage& stage, const TexturePointer& source, const TexturePointer& destination,
                          int firstRow) const {
    stage.kernel->set_source(source);
    stage.kernel->set_destination(destination);
    if (!stage.film)
        return stage.kernel->process();
    stage.film->set_first_row(firstRow);
    stage.film->work();
}

void StageChain::runOverStrips(const PictureRows& picture, const Stages& stages, int margin,
                               const PictureRows* target, const TakeStrip& take) const {
    for (const Stage* const stage : stages)
        if (stage->film && stage->film->sight() == Sight::Strip)
            margin += stage->film->margin();
    const std::vector<Window> windows = makeWindows(picture.size(), margin);
    const bool overlaps = margin > 0 && windows.size() > 1;
    const bool isOverwritten = target && *target == picture;
    const auto read = [&](const Window& window) {
        const int rows = window.bottom - window.top;
        return isOverwritten && overlaps ? picture.copy(m_queue, window.top, rows)
                                         : picture.read(m_queue, window.top, rows);
    };

    TexturePointer next = read(windows.front());
    for (std::size_t i = 0; i < windows.size(); ++i) {
        const Window& window = windows[i];
        const int rows = window.bottom - window.top;
        TexturePointer strip = std::move(next);
        // Before its margin is written, which may lie in the same picture.
        if (i + 1 < windows.size())
            next = read(windows[i + 1]);
        // The stages work in the target itself if they can.
        TexturePointer result;
        if (target && !overlaps && !stages.empty())
            result = target->view(m_queue, window.top, rows);
        const bool isInTarget = result != nullptr;
        if (!result && !stages.empty())
            result = TextureHolder::Make(m_queue, TextureDesc::scratch(picture.size()[0], rows));
        for (const Stage* const stage : stages) {
            runStage(*stage, strip, result, window.top);
            strip = result;
        }
        if (!isInTarget)
            take(strip, window);
    }
}

} // namespace orvitone::processor
