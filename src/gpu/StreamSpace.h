#pragma once

#include "gpu/kernels/stream_space.h"

#include <string>
#include <vector>

namespace orvitone {

/// A colour stream space: how the pixels of an image are encoded, with the name under which the user knows
/// it. A new record is Rec.709, in which the pipeline works, so that a transform through it changes nothing.
struct StreamSpace : ORVT_StreamSpace {
    StreamSpace();

    std::string id = "rec_709_g22";
    std::string name = "Rec.709";

    /// The look-up tables that `transform_lut` describes: size³ RGBA entries, red fastest, then green, then
    /// blue. They belong to whoever defines the space and live as long as the program.
    const float* forward_lut = nullptr;
    const float* inverse_lut = nullptr;
};

/// Pixels as they come; the space of images that are already in the working encoding.
StreamSpace passThroughSpace();

/// "Cineon Film Log": its inverse direction takes linear values to the densities of print film. Nothing needs
/// the way back, so it has none.
const StreamSpace& cineonPrintLogSpace();

namespace processor {
/// The colour spaces that an input may have.
class StreamInput {
public:
    /// False when a space with this id is in the list.
    bool add(const StreamSpace& space);
    int find_by_id(const std::string& id) const; ///< -1 when there is none
    int find_by_name(const std::string& name) const;
    /// Rec.709 for an index outside the list.
    const StreamSpace& get(int index) const;

private:
    StreamSpace m_default;
    std::vector<StreamSpace> m_spaces;
};
} // namespace processor

} // namespace orvitone
