#pragma once

#include "gpu/Kernel.h"
#include "gpu/kernels/types.h"

namespace orvitone {

/// Lays an overlay on the source. All textures are brought to the size of the destination.
class BlendKernel : public Kernel {
public:
    /// Where there is a mask, it multiplies the opacity.
    BlendKernel(CommandQueue queue, TexturePointer overlay, TexturePointer mask, float opacity,
                ORVT_BlendingMode mode, ORVT_InterpolationMode interpolation = ORVT_Bilinear,
                bool wait_until_completed = false, const std::string& library_path = {});

    void set_overlay(const TexturePointer& overlay) { m_overlay = overlay; }
    void set_opacity(float opacity) { m_opacity = opacity; }

protected:
    void setup(CommandEncoder& encoder) override;

private:
    TexturePointer m_overlay;
    TexturePointer m_mask;
    float m_opacity;
    ORVT_BlendingMode m_mode;
    ORVT_InterpolationMode m_interpolation;
};

} // namespace orvitone
