#pragma once

#include "gpu/Filter.h"
#include "processor/FilmKernel.h"
#include "processor/OutputBlend.h"

namespace orvitone::processor {

/// A chain of which each stage knows from the state whether it works.
class StageChain : public Filter {
public:
    using Enabled = bool (*)(const State&);

    /// Switches the stages and hands them the state and the part of the frame that the source shows.
    void update(const State& state, const std::shared_ptr<const ViewPortHolder>& viewport);

protected:
    StageChain(CommandQueue queue, bool wait_until_completed)
        : Filter(queue, {}, {}, wait_until_completed)
        , m_wait(wait_until_completed) {}

    /// Appends a stage, unless the state is built without it.
    template <class Stage, class... Arguments>
    std::shared_ptr<Stage> stage(const State& state, bool build, Enabled enabled, Arguments... arguments) {
        if (!build)
            return {};
        auto kernel = std::make_shared<Stage>(get_command_queue(), state, arguments..., m_wait);
        m_stages.push_back({kernel, kernel.get(), enabled});
        add(kernel);
        return kernel;
    }
    /// Appends a change of encoding.
    void transform(bool build, Enabled enabled, const StreamSpace& space, ORVT_TransformDirection direction);

private:
    struct Stage {
        std::shared_ptr<Kernel> kernel;
        FilmKernel* film; ///< null for a change of encoding
        Enabled enabled;
    };
    bool m_wait;
    std::vector<Stage> m_stages;
};

/// The film look itself.
class Base : public StageChain {
public:
    Base(CommandQueue queue, const State& state, bool wait_until_completed);
};

/// What is done to the finished look: the blend with the source, and what the viewer lays over it.
class Post : public StageChain {
public:
    Post(CommandQueue queue, const State& state, const TexturePointer& blendSource,
         bool wait_until_completed);

    void set_blend_source(const TexturePointer& texture);

private:
    std::shared_ptr<OutputBlendKernel> m_blend;
};

/// Turns a picture and a state into film. Lives for one render: which stages there are is settled when it is
/// made, which of them work at each update.
class Film : public Filter {
public:
    Film(CommandQueue queue, const State& state, const TexturePointer& source,
         const TexturePointer& destination, std::shared_ptr<const ViewPortHolder> viewport = {},
         bool wait_until_completed = false);

    void update(const State& state);
    void set_source(const TexturePointer& texture) override;
    using Filter::process;
    void process(bool in_place = false) override;

private:
    std::shared_ptr<Base> m_base;
    std::shared_ptr<Post> m_post;
    std::shared_ptr<const ViewPortHolder> m_viewport;
};

} // namespace orvitone::processor
