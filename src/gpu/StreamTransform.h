#pragma once

#include "gpu/CLut.h"
#include "gpu/StreamSpace.h"

namespace orvitone {

/// The table of a space for a direction on this queue, made on first use and kept. A space without one gets a
/// placeholder, since the kernel needs a texture.
std::shared_ptr<const Lut3D> get_stream_lut(CommandQueue queue, const StreamSpace& space,
                                            ORVT_TransformDirection direction);

/// Re-encodes an image: forward out of the encoding of a colour stream space, inverse into it.
class StreamTransform : public Kernel {
public:
    /// `impact` mixes the result with the source.
    StreamTransform(CommandQueue queue, TexturePointer source, TexturePointer destination, StreamSpace space,
                    ORVT_TransformDirection direction, float impact = 1, bool wait_until_completed = false,
                    std::string library_path = {})
        : Kernel(queue, "kernel_stream_transform_ext", std::move(source), std::move(destination),
                 wait_until_completed, std::move(library_path))
        , m_space(std::move(space))
        , m_direction(direction)
        , m_impact(impact) {}

    using Kernel::process;
    void process() override;

protected:
    void setup(CommandEncoder& encoder) override;

private:
    StreamSpace m_space;
    ORVT_TransformDirection m_direction;
    float m_impact;
};

} // namespace orvitone
