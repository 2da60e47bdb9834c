#pragma once

#include "gpu/Kernel.h"
#include "states/State.h"

namespace orvitone {

/// A stage of the film chain, which works from its own copy of the state. The chain hands it its textures,
/// usually one texture as both source and destination: a stage that reads other pixels than its own must read
/// them from a copy.
class FilmKernel : public Kernel {
public:
    FilmKernel(CommandQueue queue, std::string kernel_name, const State& state,
               bool wait_until_completed = false)
        : Kernel(queue, std::move(kernel_name), {}, {}, wait_until_completed)
        , m_state(state) {}

    /// Stages that keep something made from the state override this to renew it.
    virtual void update(const State& state) { m_state = state; }

    /// Where the film gate covers the picture; none without a gate.
    void set_overscan_mask(TexturePointer mask) { m_overscanMask = std::move(mask); }

protected:
    const State& state() const { return m_state; }
    ViewPortHolder region() const {
        return get_viewport() ? *get_viewport() : ViewPortHolder({0, 0}, {1, 1}, {}, {});
    }
    /// For a stage that lacks what it works with, or has nothing to do.
    void pass() {
        if (get_source() != get_destination())
            PassKernel(get_command_queue(), get_source(), get_destination(), get_wait_completed()).process();
    }
    /// A texture for effects that reach far, which work on a smaller copy of the picture.
    TextureDesc reduced_source(float scale) const;
    /// One texel when there is none, which kernels take as no mask.
    const TexturePointer& get_overscan_mask() {
        if (!m_overscanMask) {
            TextureDesc none;
            none.width = none.height = 1;
            m_overscanMask = TextureHolder::Make(get_command_queue(), none);
        }
        return m_overscanMask;
    }

private:
    State m_state;
    TexturePointer m_overscanMask;
};

} // namespace orvitone
