#pragma once

#include "gpu/Kernel.h"
#include "states/State.h"

namespace orvitone {

/// Where a strip lies in its picture. Kernels take both, one after the other.
struct StripPlace {
    void addTo(CommandEncoder& encoder) const { encoder.add(picture, first); }

    std::array<int, 2> picture{}; ///< its size
    int first = 0;                ///< the row that is the first one of the strip
};

/// What a stage must see of the picture to change a strip of it.
enum class Sight {
    Strip,   ///< its pixels, and `margin` rows around them
    Reduced, ///< its pixels, after it made a smaller copy of the whole picture
    Whole,   ///< all of the picture, which it takes as one strip
};

/// A stage of the film chain, which works from its own copy of the state. The chain hands it its textures,
/// usually one texture as both source and destination: a stage that reads other pixels than its own must read
/// them from a copy.
///
/// The chain runs it over one strip of the picture after the other: `begin`, `look` at each strip if that is
/// its sight, and `work` on each. `process` does all of that for a picture in one texture.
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
    /// How many rows above and below it reads; while it looks if its sight is reduced, else while it works.
    virtual int margin() const { return 0; }

    /// Makes what is the same for all strips of a picture.
    virtual void begin(std::array<int, 2> picture) { m_place = {picture, 0}; }
    /// Which row of the picture is the first one of the textures.
    void set_first_row(int row) { m_place.first = row; }
    /// Takes the rows of the picture from `rows[0]` to `rows[1]`, which the source holds, into its copy.
    virtual void look(std::array<int, 2>) {}
    virtual void work() { Kernel::process(); }

    using Kernel::process;
    void process() final;

    /// Where the film gate covers the picture; none without a gate.
    void set_overscan_mask(TexturePointer mask) { m_overscanMask = std::move(mask); }

protected:
    const State& state() const { return m_state; }
    const StripPlace& place() const { return m_place; }
    ViewPortHolder region() const {
        return get_viewport() ? *get_viewport() : ViewPortHolder({0, 0}, {1, 1}, {}, {});
    }
    /// For a stage that lacks what it works with, or has nothing to do.
    void pass() {
        if (get_source() != get_destination())
            PassKernel(get_command_queue(), get_source(), get_destination(), get_wait_completed()).process();
    }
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
    StripPlace m_place;
    TexturePointer m_overscanMask;
};

} // namespace orvitone
