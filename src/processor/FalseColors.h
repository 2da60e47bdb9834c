#pragma once

#include "processor/FilmKernel.h"

#include <string_view>

namespace orvitone {

/// Shows each pixel in the colour of its luminance, with a legend if the user wants one.
class FalseColorsKernel : public FilmKernel {
public:
    explicit FalseColorsKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_falseColor", state, wait_until_completed) {}

    void begin(std::array<int, 2> picture) override;
    void work() override;

private:
    /// A picture of the legend in the size that it takes.
    TexturePointer fit_legend(std::string_view part) const;
    void draw_legend(const TexturePointer& legend, const TexturePointer& source) const;

    // Empty if the user wants none.
    TexturePointer m_gradient;
    TexturePointer m_scale;
};

/// Marks shadows and highlights that lose their details.
class ClippingColorsKernel : public FilmKernel {
public:
    explicit ClippingColorsKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_clipping_colors", state, wait_until_completed) {}

private:
    void setup(CommandEncoder& encoder) override;
};

} // namespace orvitone
