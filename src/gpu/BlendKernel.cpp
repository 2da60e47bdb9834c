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
    encoder.set(m_overlay, 2);
    encoder.set(m_mask != nullptr, 3);
    encoder.set(m_opacity, 4);
    encoder.set(m_mode, 5);
    encoder.set(m_interpolation, 6);
    encoder.set(m_mask ? m_mask : m_overlay, 7);
}

} // namespace orvitone
