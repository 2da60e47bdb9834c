/*
 * Runs the kernel that re-encodes an image, with the 3D table that a space has for the chosen
 * direction. tableOf picks the table, and get_stream_lut turns it into a texture, kept in a map
 * that a lock guards. process and setup both ask tableOf, so the test for skipping and the flag
 * given to the kernel agree.
 */
#include "gpu/StreamTransform.h"

#include <map>

namespace orvitone {
namespace {

struct Table {
    const float* entries;
    std::size_t size;
    bool enabled;
};

Table tableOf(const StreamSpace& space, ORVT_TransformDirection direction) {
    static constexpr float placeholder[4] = {};
    const ORVT_StreamSpace_TransformLut& lut = space.transform_lut;
    if (!lut.is_identity && direction == ORVT_Forward && lut.forward.enabled)
        return {space.forward_lut, lut.forward.size, true};
    if (!lut.is_identity && direction == ORVT_Inverse && lut.inverse.enabled)
        return {space.inverse_lut, lut.inverse.size, true};
    return {placeholder, 1, false};
}

} // namespace

std::shared_ptr<const Lut3D> get_stream_lut(CommandQueue queue, const StreamSpace& space,
                                            ORVT_TransformDirection direction) {
    static std::mutex lock;
    static std::map<std::pair<CommandQueue, const float*>, std::shared_ptr<const Lut3D>> luts;

    const Table table = tableOf(space, direction);
    const std::lock_guard guard(lock);
    // The key is the address of the entries, not their contents. The static placeholder therefore
    // gives spaces without a table one shared texture per queue.
    std::shared_ptr<const Lut3D>& lut = luts[{queue, table.entries}];
    if (!lut) {
        TextureDesc desc = TextureDesc::rgba(table.size, table.size, table.size);
        // For the placeholder, of size 1, rgba would choose a one-dimensional texture.
        desc.type = TextureDesc::Texture3D;
        lut = std::make_shared<const Lut3D>(TextureHolder::Make(queue, desc, table.entries));
    }
    return lut;
}

void StreamTransform::process() {
    const bool changesNothing =
        m_space.transform_func.is_identity && m_impact == 1 && !tableOf(m_space, m_direction).enabled;
    // Even when no value changes, a separate destination still has to receive the pixels.
    if (!changesNothing || get_source() != get_destination())
        Kernel::process();
}

void StreamTransform::setup(CommandEncoder& encoder) {
    const ORVT_StreamSpace_TransformFunc& function = m_space.transform_func;
    encoder.add(*get_stream_lut(get_command_queue(), m_space, m_direction), function.cs_params.gamma,
                function.cs_params.log, function.cs_forward_matrix, function.cs_inverse_matrix, m_direction,
                tableOf(m_space, m_direction).enabled, !function.is_identity, m_space.id == "aces_cct_ap1",
                m_impact);
}

} // namespace orvitone
