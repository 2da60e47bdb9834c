#pragma once

#include "gpu/Kernel.h"
#include "gpu/kernels/types.h"

namespace orvitone {

/// Copies a texture into one of any size. Never an exact copy, even at the same size: use `PassKernel` for
/// that.
class ResampleKernel : public Kernel {
public:
    ResampleKernel(CommandQueue queue, TexturePointer source, TexturePointer destination,
                   ORVT_InterpolationMode mode = ORVT_Bilinear, bool wait_until_completed = false,
                   std::string library_path = {})
        : Kernel(queue, kernelNames.at(mode), std::move(source), std::move(destination), wait_until_completed,
                 std::move(library_path)) {}

private:
    static constexpr std::array<const char*, 4> kernelNames = {"kernel_bilinear", "kernel_bicubic",
                                                               "kernel_smooth_bicubic", "kernel_box_average"};
};

} // namespace orvitone
