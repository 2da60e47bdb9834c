#pragma once

#include "gpu/PictureRows.h"
#include "gpu/StreamSpace.h"
#include "processor/FilmKernel.h"

namespace orvitone::processor {

/// A chain of which each stage knows from the state whether it works. All stages work on a strip of the
/// picture, then on the next one: however many there are, the picture is read and written once. All of a
/// large picture is kept in between only before a stage that must see it at once.
class StageChain {
public:
    using Enabled = bool (*)(const State&);

    /// Switches the stages and hands them the state and the part of the frame that the source shows.
    void update(const State& state, const std::shared_ptr<const ViewPortHolder>& viewport);

    /// Both pictures have one size, and may be the same.
    void process(const PictureRows& source, const PictureRows& destination) const;

    CommandQueue get_command_queue() const { return m_queue; }

protected:
    StageChain(CommandQueue queue, bool wait_until_completed)
        : m_queue(queue)
        , m_wait(wait_until_completed) {}

    /// Appends a stage, unless the state is built without it.
    template <class Stage, class... Arguments>
    std::shared_ptr<Stage> stage(const State& state, bool build, Enabled enabled, Arguments... arguments) {
        if (!build)
            return {};
        auto kernel = std::make_shared<Stage>(m_queue, state, arguments..., m_wait);
        m_stages.push_back({kernel, kernel.get(), enabled});
        return kernel;
    }
    /// Appends a change of encoding.
    void transform(bool build, Enabled enabled, const StreamSpace& space, ORVT_TransformDirection direction);

private:
    struct Stage {
        std::shared_ptr<Kernel> kernel;
        FilmKernel* film; ///< null for a change of encoding
        Enabled enabled;
        bool works = false;
    };
    using Stages = std::vector<const Stage*>;

    /// What a strip's texture holds: the rows from `top` to `bottom`, of which those from `from` to `to`
    /// count. The others are a margin.
    struct Window {
        int top;
        int bottom;
        int from;
        int to;
    };
    std::vector<Window> makeWindows(std::array<int, 2> picture, int margin) const;
    void runStage(const Stage& stage, const TexturePointer& source, const TexturePointer& destination,
                  int firstRow) const;

    /// Gives the strips of a picture, after the stages have worked on them.
    using TakeStrip = std::function<void(const TexturePointer& strip, const Window& window)>;
    void runOverStrips(const PictureRows& picture, const Stages& stages, int margin,
                       const PictureRows* target, const TakeStrip& take) const;

    CommandQueue m_queue;
    bool m_wait;
    std::vector<Stage> m_stages;
};

} // namespace orvitone::processor
