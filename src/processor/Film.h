#pragma once

#include "processor/OutputBlend.h"
#include "processor/StageChain.h"

namespace orvitone::processor {

/// Turns a picture and a state into film. Lives for one render: which stages there are is settled when it is
/// made, which of them work at each update.
class Film : public StageChain {
public:
    Film(CommandQueue queue, const State& state, PictureRows source, PictureRows destination,
         std::shared_ptr<const ViewPortHolder> viewport = {}, bool wait_until_completed = false);

    void update(const State& state);
    void set_source(PictureRows picture);
    void process() const { StageChain::process(m_source, m_destination); }

private:
    /// The film look itself.
    void addLook(const State& state);
    /// What is done to the finished look: the blend with the source, and what the viewer lays over it.
    void addOutput(const State& state);

    PictureRows m_source;
    PictureRows m_destination;
    std::shared_ptr<const ViewPortHolder> m_viewport;
    std::shared_ptr<OutputBlendKernel> m_blend;
};

} // namespace orvitone::processor
