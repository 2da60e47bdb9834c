#pragma once

#include "gpu/PictureRows.h"
#include "gpu/StreamSpace.h"
#include "processor/FilmKernel.h"

namespace orvitone::processor {

/// A chain of which each stage knows from the state whether it works. All stages work on a strip of the
/// picture, then on the next one: however many there are, the picture is read and written once, and may be
/// larger than any texture. All of it is kept in between only before a stage that reads any pixel.
class StageChain {
public:
    using Enabled = bool (*)(const State&);

    /// Switches the stages and hands them the state and the part of the frame that the source shows.
    void update(const State& state, const std::shared_ptr<const ViewPortHolder>& viewport);

    /// Both pictures have one size, and may be the same.
    void process(const PictureRows& source, const PictureRows& destination) const;

    CommandQueue get_command_queue() const { return m_queue; }

    /// Makes the sides of all strips shorter than the device's textures may be.
    void limit_strips(int side) { m_longestSide = std::min(m_longestSide, side); }

protected:
    StageChain(CommandQueue queue, bool wait_until_completed);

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
        bool sees(Sight sight) const { return film && film->sight() == sight; }

        std::shared_ptr<Kernel> kernel;
        FilmKernel* film; ///< null for a change of encoding
        Enabled enabled;
        bool works = false;
    };
    using Stages = std::vector<const Stage*>;

    /// What the stages do while one strip after the other is read.
    struct Pass {
        enum Target {
            Nowhere, ///< the viewer looks at it
            Copy,    ///< a new one on the device
            Same,    ///< the copy that it reads
            Destination
        };
        int margin() const;

        Stages stages;
        FilmKernel* viewer; ///< null unless it goes nowhere
        Target target;
    };
    std::vector<Pass> plan(const PictureRows& source, const PictureRows& destination) const;

    /// How many bytes the pictures take at a time.
    std::size_t pictureMemory(const std::vector<Pass>& passes, const PictureRows& source,
                              const PictureRows& destination) const;
    /// And all else: strips, and what stages need beside them.
    std::size_t workingMemory(const std::vector<Pass>& passes, const PictureRows& source,
                              const PictureRows& destination) const;
    /// Fails unless there is memory for all that the stages take. The system wouldn't refuse it, but end the
    /// whole program later, with all unsaved edits.
    void requireMemory(const std::vector<Pass>& passes, const PictureRows& source,
                       const PictureRows& destination) const;

    /// The parts of the picture that a strip's texture holds and that count of it. The rest is a margin.
    struct Window {
        bool isAll() const { return held == part; }

        cv::Rect held;
        cv::Rect part;
    };
    std::vector<Window> makeWindows(cv::Size picture, int margin) const;
    void runStage(const Stage& stage, const TexturePointer& source, const TexturePointer& destination,
                  cv::Point first) const;

    /// Gives the strips of a picture, after the stages have worked on them.
    using TakeStrip = std::function<void(const TexturePointer& strip, const Window& window)>;
    void runOverStrips(const PictureRows& picture, const Pass& pass, const PictureRows* target,
                       const TakeStrip& take) const;

    /// Whether what stages have made of a picture is kept for the next look at it.
    bool isKept(cv::Size picture) const;

    CommandQueue m_queue;
    bool m_wait;
    bool m_worksInPlace; ///< kernels may read the texture that they write
    int m_longestSide;
    std::vector<Stage> m_stages;
};

} // namespace orvitone::processor
