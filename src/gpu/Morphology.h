#pragma once

#include "gpu/Kernel.h"

// What happens to a pixel because of the square of 2 * size + 1 pixels around it. The source may be the
// destination.

namespace orvitone {

class MorphKernel : public Kernel {
public:
    using Kernel::process;
    void process() override;

protected:
    /// The kernels take the source into a buffer, run over its lines, and bring it to the destination.
    struct Kernels {
        const char* load = "kernel_texture_to_buffer";
        const char* line;
        const char* store = "kernel_buffer_to_texture";
    };
    MorphKernel(CommandQueue queue, const Kernels& kernels, int size, int iterations,
                bool wait_until_completed, const std::string& library_path);

private:
    int m_size;
    int m_iterations;
    Function m_load;
    Function m_store;
};

/// Grows bright regions.
class DilateKernel : public MorphKernel {
public:
    DilateKernel(CommandQueue queue, int size, int iterations = 1, bool wait_until_completed = false,
                 const std::string& library_path = {})
        : MorphKernel(queue, {.line = "kernel_dilate"}, size, iterations, wait_until_completed,
                      library_path) {}
};

/// Shrinks bright regions.
class ErodeKernel : public MorphKernel {
public:
    ErodeKernel(CommandQueue queue, int size, int iterations = 1, bool wait_until_completed = false,
                const std::string& library_path = {})
        : MorphKernel(queue, {.line = "kernel_erode"}, size, iterations, wait_until_completed, library_path) {
    }
};

/// Gives each pixel the mean a* and b* around it and keeps its lightness.
class SaturationAverage : public MorphKernel {
public:
    SaturationAverage(CommandQueue queue, int size, int iterations = 1, bool wait_until_completed = false,
                      const std::string& library_path = {})
        : MorphKernel(queue, {"kernel_texture_to_lab", "kernel_saturation_average", "kernel_lab_to_texture"},
                      size, iterations, wait_until_completed, library_path) {}
};

} // namespace orvitone
