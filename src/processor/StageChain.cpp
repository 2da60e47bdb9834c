#include "processor/StageChain.h"

#include "gpu/StreamTransform.h"

#include <algorithm>

namespace orvitone::processor {

namespace {
/// Smaller strips would stay in the cache, but starting a kernel on all cores takes longer than that saves.
constexpr std::size_t cpuStripBytes = 32 << 20;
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

TexturePointer makeScratch(CommandQueue queue, int width, int height) {
    TextureDesc desc;
    desc.width = static_cast<std::size_t>(width);
    desc.height = static_cast<std::size_t>(height);
    desc.mem_flags = DeviceOnly;
    return TextureHolder::Make(queue, desc);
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
        runOverStrips(picture, waiting, 0, [&](const TexturePointer& strip, const Window& window) {
            target.store(strip, window.from - window.top, window.from, window.to - window.from);
        });
        picture = target;
        waiting.clear();
    };
    // The source stays as it is until the end, since the last stages blend with it.
    PictureRows whole = destination == source ? PictureRows() : destination.texture();

    for (const Stage& stage : m_stages) {
        if (!stage.works)
            continue;
        if (FilmKernel* const film = stage.film) {
            film->begin(source.size());
            const bool isKept =
                film->sight() == Sight::Reduced && !waiting.empty() && bytesOf(source.size()) <= keptBytes;
            if (film->sight() == Sight::Whole || isKept) {
                if (!whole.texture())
                    whole = makeScratch(m_queue, source.size()[0], source.size()[1]);
                if (!waiting.empty() || !(picture == whole))
                    finishIn(whole);
            }
            if (film->sight() == Sight::Whole) {
                film->set_source(whole.texture());
                film->set_destination(whole.texture());
                film->work();
                continue;
            }
            if (film->sight() == Sight::Reduced)
                runOverStrips(picture, waiting, film->margin(),
                              [&](const TexturePointer& strip, const Window& window) {
                                  film->set_source(strip);
                                  film->set_first_row(window.top);
                                  film->look({window.from, window.to});
                              });
        }
        waiting.push_back(&stage);
    }
    if (!waiting.empty() || !(picture == destination))
        finishIn(destination);
}

std::vector<StageChain::Window> StageChain::makeWindows(std::array<int, 2> picture, int margin,
                                                        int& rows) const {
    const auto [width, height] = picture;
    const std::size_t bytes = opencl::Context(m_queue).isCpu() ? cpuStripBytes : deviceStripBytes;
    const int fitting = static_cast<int>(bytes / (static_cast<std::size_t>(width) * sizeof(math::float4)));
    const int count = divideUp(height, std::max({fitting, 4 * margin, 1}));
    rows = std::min(divideUp(height, count) + 2 * margin, height);

    std::vector<Window> windows;
    for (int done = 0; done < height; done = windows.back().to) {
        const int top = std::clamp(done - margin, 0, height - rows);
        windows.push_back({top, done, top + rows == height ? height : top + rows - margin});
    }
    return windows;
}

void StageChain::runOverStrips(const PictureRows& picture, const Stages& stages, int margin,
                               const TakeStrip& take) const {
    for (const Stage* const stage : stages)
        if (stage->film && stage->film->sight() == Sight::Strip)
            margin += stage->film->margin();
    int rows = 0;
    const std::vector<Window> windows = makeWindows(picture.size(), margin, rows);
    const auto load = [&](std::size_t index) {
        const TexturePointer strip = makeScratch(m_queue, picture.size()[0], rows);
        picture.load(strip, windows[index].top);
        return strip;
    };

    TexturePointer strip = load(0);
    for (std::size_t i = 0; i < windows.size(); ++i) {
        // Before its margin is written, which may lie in the same picture.
        const TexturePointer next = i + 1 < windows.size() ? load(i + 1) : nullptr;
        for (const Stage* const stage : stages) {
            stage->kernel->set_source(strip);
            stage->kernel->set_destination(strip);
            if (!stage->film) {
                stage->kernel->process();
                continue;
            }
            stage->film->set_first_row(windows[i].top);
            stage->film->work();
        }
        take(strip, windows[i]);
        strip = next;
    }
}

} // namespace orvitone::processor
