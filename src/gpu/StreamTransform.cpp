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
    std::shared_ptr<const Lut3D>& lut = luts[{queue, table.entries}];
    if (!lut) {
        TextureDesc desc = TextureDesc::rgba(table.size, table.size, table.size);
        desc.type = TextureDesc::Texture3D;
        lut = std::make_shared<const Lut3D>(TextureHolder::Make(queue, desc, table.entries));
    }
    return lut;
}

void StreamTransform::process() {
    const bool changesNothing =
        m_space.transform_func.is_identity && m_impact == 1 && !tableOf(m_space, m_direction).enabled;
    if (!changesNothing || get_source() != get_destination())
        Kernel::process();
}

void StreamTransform::setup(CommandEncoder& encoder) {
    const ORVT_StreamSpace_TransformFunc& function = m_space.transform_func;
    get_stream_lut(get_command_queue(), m_space, m_direction)->bind(encoder, 2, 12);
    encoder.set(function.cs_params.gamma, 3);
    encoder.set(function.cs_params.log, 4);
    encoder.set(function.cs_forward_matrix, 5);
    encoder.set(function.cs_inverse_matrix, 6);
    encoder.set(m_direction, 7);
    encoder.set(tableOf(m_space, m_direction).enabled, 8);
    encoder.set(!function.is_identity, 9);
    encoder.set(m_space.id == "aces_cct_ap1", 10);
    encoder.set(m_impact, 11);
}

} // namespace orvitone
