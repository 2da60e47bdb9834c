/*
 * Gives `kernel_blend` its arguments: the overlay, the optional mask, the opacity and the modes;
 * without an overlay `setup` throws.
 */
#include "gpu/BlendKernel.h"

#include <stdexcept>

namespace orvitone {

BlendKernel::BlendKernel(CommandQueue queue, TexturePointer overlay, TexturePointer mask, float opacity,
                         ORVT_BlendingMode mode, ORVT_InterpolationMode interpolation,
                         bool wait_until_completed, const std::string& library_path)
    : Kernel(queue, "kernel_blend", {}, {}, wait_until_completed, library_path)
    , m_overlay(std::move(overlay))
    , m_mask(std::move(mask))
    , m_opacity(opacity)
    , m_mode(mode)
    , m_interpolation(interpolation) {}

void BlendKernel::setup(CommandEncoder& encoder) {
    if (!m_overlay)
        throw std::runtime_error("kernel_blend has no overlay texture");
    // The mask's place is filled in either case: without a mask the overlay goes there, and the
    // flag in second place tells the kernel that it is no mask.
    encoder.add(m_overlay, m_mask != nullptr, m_opacity, m_mode, m_interpolation,
                m_mask ? m_mask : m_overlay);
}

} // namespace orvitone
