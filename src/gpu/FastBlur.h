#pragma once

#include "gpu/Kernel.h"

namespace orvitone {

/// What a blur by `radius` does to one line.
struct LineBlur {
    enum Kind { Gaussian = 0, Deresolution = 1 };
    LineBlur(float radius, Kind kind);

    struct Tap {
        float weight;
        float offset; ///< in pixels, to both sides
    };
    std::vector<Tap> taps;
    int scale = 1; ///< by which the picture is reduced meanwhile
};

/// Blurs all channels alike. The source may be the destination.
class FastBlur : public PassKernel {
public:
    FastBlur(CommandQueue queue, float radius, LineBlur::Kind kind = LineBlur::Gaussian,
             bool wait_until_completed = false, const std::string& library_path = {});

    void set_radius(float radius) { m_radius = limited_reach(radius); }

    using Kernel::process;
    void process() override;

private:
    float m_radius;
    LineBlur::Kind m_kind;
    Function m_load;
    Function m_blurLines;
    Function m_store;
};

} // namespace orvitone
