/*
 * Runs a picture through a chain of stages, strip by strip, in as few passes over it as the
 * stages' sight allows. update() settles which stages work; process() then begins them, plans the
 * passes, checks the memory and runs them. A pass either shows its strips to a viewer, which
 * gathers what it needs for later, or writes a picture that the next pass reads. The stages of a
 * pass work one after another on the same strip, which holds a margin for those that look at
 * neighbouring pixels.
 */
#include "processor/StageChain.h"

#include "app/Platform.h"
#include "gpu/StreamTransform.h"

#include <algorithm>
#include <map>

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

// Four floats make 16 bytes a pixel, so 6000 by 4000 takes 384 MB. The sides are widened first,
// since the product may not fit an int.
std::size_t bytesOf(cv::Size picture) {
    return static_cast<std::size_t>(picture.width) * static_cast<std::size_t>(picture.height) *
           sizeof(math::float4);
}

/// A part of a line, and the longer one that a strip holds for it.
struct Span {
    // The ends lie one past the last pixel. Parts follow each other without gap or overlap, while
    // the held ones overlap by the margins.
    int begin, end;
    int heldBegin, heldEnd;
};

/// Parts of about the wanted length. All hold as much, so that they use the same memory.
std::vector<Span> divide(int length, int wanted, int longest, int margin) {
    // A line that fits needs no division. Otherwise the margins are taken off the longest side,
    // and the floor of 1 keeps the divisor above 0.
    const int count = length <= std::min(wanted, longest)
                          ? 1
                          : divideUp(length, std::max(std::min(wanted, longest - 2 * margin), 1));
    // A length of 1000 with 300 wanted and a margin of 10 gives 4 parts that hold 250 + 20 = 270
    // each.
    const int held = std::min(divideUp(length, count) + 2 * margin, length);
    std::vector<Span> spans;
    for (int done = 0; done < length; done = spans.back().end) {
        // In that example the parts end at 260, 510, 760 and 1000. The first gains the margin that
        // it doesn't need at the edge, and the last is moved back to begin at 730, so that it
        // holds 270 too.
        const int begin = std::clamp(done - margin, 0, length - held), end = begin + held;
        spans.push_back({done, end == length ? length : end - margin, begin, end});
    }
    return spans;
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
    // It starts without textures, as runStage() sets them for a strip, and without a film, so
    // runStage() calls process() on it.
    if (build)
        m_stages.push_back({std::make_shared<StreamTransform>(m_queue, TexturePointer{}, TexturePointer{},
                                                              space, direction, 1.0f, m_wait),
                            nullptr, enabled});
}

// Has to run before process(), which goes by the flags set here. A stage that is off keeps its
// older state, since process() passes it over.
void StageChain::update(const State& state, const std::shared_ptr<const ViewPortHolder>& viewport) {
    for (Stage& stage : m_stages) {
        stage.works = stage.enabled(state);
        if (stage.works && stage.film) {
            stage.film->update(state);
            stage.film->set_viewport(viewport);
        }
    }
}

// Margins add up, because a stage spoils the edge of what the next one reads: 4 and 7 need 11.
// Stages that see the whole picture or a reduced copy don't count, as they look beyond the strip
// by other means.
int StageChain::Pass::margin() const {
    int margin = viewer ? viewer->margin() : 0;
    for (const Stage* const stage : stages)
        if (stage->sees(Sight::Strip))
            margin += stage->film->margin();
    return margin;
}

std::vector<StageChain::Pass> StageChain::plan(const PictureRows& source,
                                               const PictureRows& destination) const {
    std::vector<Pass> passes;
    Stages waiting;                       // that have still to work
    Pass::Target picture = Pass::Nowhere; // the source
    bool isBuffer = source.buffer().memory != nullptr;
    const auto finishIn = [&](Pass::Target target) {
        passes.push_back({std::exchange(waiting, {}), nullptr, target});
        picture = target;
    };
    // The source stays as it is until the end, since the last stages blend with it.
    const auto finishOnDevice = [&] {
        // Without waiting stages, a source that isn't in a buffer yet still gets a pass, which
        // merely copies it.
        if (waiting.empty() && isBuffer)
            return;
        // Writing over the picture that is read works only without a margin, or a strip would find
        // rows that the one before has changed. Past the first test some stage is waiting, so
        // front() is valid: a picture other than the source is already in a buffer.
        const bool isOverwritten = picture != Pass::Nowhere && !waiting.front()->sees(Sight::Whole) &&
                                   Pass{waiting, nullptr, Pass::Same}.margin() == 0;
        finishIn(isOverwritten ? Pass::Same : Pass::Copy);
        isBuffer = true;
    };

    for (const Stage& stage : m_stages) {
        if (!stage.works)
            continue;
        // A stage that sees the whole picture needs it finished in a buffer. Before a reduced one
        // this is a choice: it costs a picture of memory, but the waiting stages don't work twice.
        if (stage.sees(Sight::Whole) ||
            (stage.sees(Sight::Reduced) && isKept(source.size()) && !waiting.empty()))
            finishOnDevice();
        // The viewer gets a copy of the list, and the stages go on waiting. With a stage A before
        // a reduced B, a card runs A for B to look at, then A and B together.
        if (stage.sees(Sight::Reduced))
            passes.push_back({waiting, stage.film, Pass::Nowhere});
        waiting.push_back(&stage);
    }
    // The source can't be written while strips still read it, so the result goes to a buffer first
    // and a last pass without stages brings it over.
    if (destination == source && !waiting.empty())
        finishOnDevice();
    // With no stage at work, a different destination still gets a plain copy, and a picture that
    // is its own destination needs no pass.
    if (!waiting.empty() || picture != Pass::Nowhere || !(source == destination))
        finishIn(Pass::Destination);
    return passes;
}

void StageChain::process(const PictureRows& source, const PictureRows& destination) const {
    const cv::Size size = source.size();
    // Comes before the plan, since what a stage sees and how wide its margin is may depend on what
    // begin() settled.
    for (const Stage& stage : m_stages)
        if (stage.works && stage.film)
            stage.film->begin({size.width, size.height});
    const std::vector<Pass> passes = plan(source, destination);
    requireMemory(passes, source, destination);

    PictureRows picture = source;
    for (const Pass& pass : passes) {
        if (FilmKernel* const viewer = pass.viewer) {
            runOverStrips(picture, pass, nullptr, [&](const TexturePointer& strip, const Window& window) {
                viewer->set_source(strip);
                viewer->set_first_pixel(window.held.tl());
                viewer->look(window.part);
                viewer->set_source({});
            });
            continue;
        }
        PictureRows target = pass.target == Pass::Same ? picture : destination;
        if (pass.target == Pass::Copy)
            target = PictureBuffer::make(m_queue, static_cast<std::size_t>(size.width),
                                         static_cast<std::size_t>(size.height));
        runOverStrips(picture, pass, &target, [&](const TexturePointer& strip, const Window& window) {
            // Stores the part without its margin, where the stages lacked neighbours.
            target.store(strip, window.held.tl(), window.part);
        });
        picture = target;
    }
}

bool StageChain::isKept(cv::Size picture) const {
    return m_worksInPlace && bytesOf(picture) <= keptBytes;
}

std::size_t StageChain::pictureMemory(const std::vector<Pass>& passes, const PictureRows& source,
                                      const PictureRows& destination) const {
    // A pass holds the picture that it reads and the one that it writes, so the largest sum of two
    // that follow each other counts.
    std::size_t most = 0, read = 0;
    for (const Pass& pass : passes) {
        // A viewer's pass writes no picture, and one that writes over its own takes no more
        // memory.
        if (pass.target != Pass::Copy && pass.target != Pass::Destination)
            continue;
        // Cards have copies of both all the time. A CPU device works on the host's, of which the destination
        // takes memory once it is written.
        const std::size_t written = pass.target == Pass::Copy ? bytesOf(source.size())
                                    : m_worksInPlace          ? destination.length()
                                                              : 0;
        most = std::max(most, read + written);
        read = written;
    }
    return m_worksInPlace ? most : most + source.length() + destination.length();
}

std::size_t StageChain::workingMemory(const std::vector<Pass>& passes, const PictureRows& source,
                                      const PictureRows& destination) const {
    std::map<std::size_t, std::size_t> strips; // what those of one size take, which are used again
    bool readsOpaque = source.isOpaque();
    for (const Pass& pass : passes) {
        const std::vector<Window> windows = makeWindows(source.size(), pass.margin());
        const std::size_t strip = bytesOf(windows.front().held.size());
        // Has to agree with the choice in runOverStrips(), or the estimate would miss a strip.
        const bool isInTarget = m_worksInPlace && !pass.viewer &&
                                !(pass.target == Pass::Destination && destination.isOpaque()) &&
                                std::ranges::all_of(windows, &Window::isAll);
        // One strip for what is read and one for what the stages make. On a card a pass with
        // stages counts 2, so strips of 32 MB take 64 MB.
        const int count = (!m_worksInPlace || readsOpaque) + (!pass.stages.empty() && !isInTarget);
        // Passes with strips of the same size share them, so the larger need counts; other sizes
        // add to it.
        strips[strip] = std::max(strips[strip], static_cast<std::size_t>(count) * strip);
        readsOpaque = readsOpaque && pass.target != Pass::Copy;
    }
    std::size_t memory = 0;
    for (const auto& [strip, all] : strips)
        memory += all;
    // The map is sorted by size, so its last key is the largest strip, and the films are counted
    // as if they held their memory together.
    for (const Stage& stage : m_stages)
        if (stage.works && stage.film && !strips.empty())
            memory += stage.film->memory(strips.rbegin()->first);
    return memory;
}

void StageChain::requireMemory(const std::vector<Pass>& passes, const PictureRows& source,
                               const PictureRows& destination) const {
    const auto require = [](std::uint64_t needed, const auto& available) {
        if (needed > available())
            opencl::release_spare_memory();
        // Asks again, since letting go of spare memory may have freed enough.
        if (const std::uint64_t free = available(); needed > free)
            throw texture::memory_exception(make_error_message("%.0f MB are needed, %.0f MB are free",
                                                               double(needed) / 1e6, double(free) / 1e6));
    };
    require(pictureMemory(passes, source, destination) + workingMemory(passes, source, destination),
            [this] { return opencl::availableMemory(m_queue); });
    // The destination also has to fit into the memory of the host, whichever device does the work.
    require(destination.length(), availableMemory);
}

std::vector<StageChain::Window> StageChain::makeWindows(cv::Size picture, int margin) const {
    // The whole width is wanted, so a picture is divided sideways only when it is wider than a
    // texture can be.
    const std::vector<Span> columns = divide(picture.width, picture.width, m_longestSide, margin);
    const int width = columns.front().heldEnd;
    const std::size_t bytes = m_worksInPlace ? cpuStripBytes : cardStripBytes;
    // At a width of 6000 a row takes 96000 bytes, which gives 524 rows on a CPU device and 349 on
    // a card.
    const int rows = static_cast<int>(bytes / (static_cast<std::size_t>(width) * sizeof(math::float4)));
    std::vector<Window> windows;
    // Four margins at least, or strips would mostly work on rows they don't keep: with a margin of
    // 100, 400 rows hold about 600.
    for (const Span& y : divide(picture.height, std::max({rows, 4 * margin, 1}), m_longestSide, margin))
        for (const Span& x : columns)
            windows.push_back({{x.heldBegin, y.heldBegin, x.heldEnd - x.heldBegin, y.heldEnd - y.heldBegin},
                               {x.begin, y.begin, x.end - x.begin, y.end - y.begin}});
    return windows;
}

// The position has to be set before work(), since a film finds its place in the picture by it.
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

void StageChain::runOverStrips(const PictureRows& picture, const Pass& pass, const PictureRows* target,
                               const TakeStrip& take) const {
    const Stages& stages = pass.stages;
    // Such a stage reads the picture's buffer itself and gets no strip as its source. It is looked
    // for at the front alone, as plan() starts a new pass before it.
    FilmKernel* const reader =
        !stages.empty() && stages.front()->sees(Sight::Whole) ? stages.front()->film : nullptr;
    if (reader)
        reader->set_picture(picture.buffer());
    for (const Window& window : makeWindows(picture.size(), pass.margin())) {
        TexturePointer strip = reader ? nullptr : picture.read(m_queue, window.held);
        // The stages work in the target itself if they can.
        TexturePointer result;
        // Needs windows without a margin, as a held margin in the target would overwrite what its
        // neighbours stored. When there is no view, the result stays null and a scratch texture
        // takes its place.
        if (m_worksInPlace && target && window.isAll() && !stages.empty())
            result = target->view(m_queue, window.held);
        const bool isInTarget = result != nullptr;
        for (const Stage* const stage : stages) {
            // Where stages work in place, the first result serves the later ones as both source
            // and destination. A card gets a new texture for each stage, so that none reads what
            // it writes.
            if (!result || !m_worksInPlace)
                result =
                    TextureHolder::Make(m_queue, TextureDesc::scratch(window.held.width, window.held.height));
            runStage(*stage, strip, result, window.held.tl());
            strip = result;
        }
        // In the target the pixels are already where they belong. A pass without stages hands on
        // the strip as it was read.
        if (!isInTarget)
            take(strip, window);
    }
    if (reader)
        reader->set_picture({});
}

} // namespace orvitone::processor
