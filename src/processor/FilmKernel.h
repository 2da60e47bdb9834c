#pragma once

#include "gpu/PictureBuffer.h"
#include "processor/FilmGate.h"
#include "states/State.h"

#include <opencv2/core/types.hpp>

namespace orvitone {

/// Where a strip lies in its picture. Kernels take both, one after the other.
struct StripPlace {
    void addTo(CommandEncoder& encoder) const { encoder.add(picture, first); }

    std::array<int, 2> picture{}; ///< its size
    cv::Point first;              ///< the pixel that is the first one of the strip
};

/// What a stage must see of the picture to change a strip of it.
enum class Sight {
    Strip,   ///< its pixels, and `margin` pixels around them
    Reduced, ///< its pixels, after it made a smaller copy of the whole picture
    Whole,   ///< any pixel
};

/// A stage of the film chain, which works from its own copy of the state. The chain hands it its textures. A
/// CPU device gets one texture as both source and destination: a stage that reads other pixels than its own
/// must read them from a copy.
///
/// The chain runs it over one strip of the picture after the other: `begin`, `look` at each strip if that is
/// its sight, and `work` on each. It may work on a strip more than once, with the same result. `process` does
/// all of that for a picture in one texture.
class FilmKernel : public Kernel {
public:
    FilmKernel(CommandQueue queue, std::string kernel_name, const State& state,
               bool wait_until_completed = false)
        : Kernel(queue, std::move(kernel_name), {}, {}, wait_until_completed)
        , m_state(state) {}

    /// Stages that keep something made from the state override this to renew it.
    virtual void update(const State& state) { m_state = state; }

    // Both may depend on the size of the picture, and are asked after `begin`.
    virtual Sight sight() const { return Sight::Strip; }
    /// How many pixels around its own it reads; while it looks if its sight is reduced, else while it works.
    virtual int margin() const { return 0; }

    /// Makes what is the same for all strips of a picture, and decides what is left to chance.
    virtual void begin(std::array<int, 2> picture) { m_place = {picture, {}}; }
    /// How many bytes it will take beside its textures, of which each takes `strip`. Asked after `begin`.
    virtual std::size_t memory(std::size_t) const { return 0; }
    /// Which pixel of the picture is the first one of the textures.
    void set_first_pixel(cv::Point pixel) { m_place.first = pixel; }
    /// Takes a part of the picture, which the source holds, into its copy.
    virtual void look(const cv::Rect&) {}
    /// What a stage reads that sees any pixel; it has no source.
    void set_picture(PictureBuffer picture) { m_picture = std::move(picture); }
    virtual void work() { Kernel::process(); }

    using Kernel::process;
    void process() final;

    /// What covers the picture; without pixels while there is no gate.
    void set_gate(FilmGate gate) { m_gate = std::move(gate); }

protected:
    const State& state() const { return m_state; }
    const StripPlace& place() const { return m_place; }
    const PictureBuffer& picture() const { return m_picture; }
    const FilmGate& gate() const { return m_gate; }
    ViewPortHolder region() const {
        return get_viewport() ? *get_viewport() : ViewPortHolder({0, 0}, {1, 1}, {}, {});
    }
    /// For a stage that lacks what it works with, or has nothing to do.
    void pass() {
        if (get_source() != get_destination())
            PassKernel(get_command_queue(), get_source(), get_destination(), get_wait_completed()).process();
    }

private:
    State m_state;
    StripPlace m_place;
    PictureBuffer m_picture;
    FilmGate m_gate;
};

} // namespace orvitone
