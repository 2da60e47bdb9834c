#pragma once

#include "gpu/Kernel.h"

namespace orvitone {

/// Makes a map of the edges of a picture: see kernel_derivative_edges for its channels.
class EdgesDetector : public Kernel {
public:
    struct Options {
        float detail;      ///< 1 finds the finest edges, 0 only coarse ones
        float blur_radius; ///< of the map
        float radius;      ///< between the pixels that are compared
        float edge_strength;
    };
    EdgesDetector(CommandQueue queue, const Options& options, bool wait_until_completed = false,
                  const std::string& library_path = {});

    using Kernel::process;
    void process() override;

private:
    Options m_options;
    Function m_loadLuma;
};

} // namespace orvitone
