#pragma once

#include "processor/FilmKernel.h"

#include <string_view>

namespace orvitone {

/// Shows each pixel in the colour of its luminance, with a legend if the user wants one.
class FalseColorsKernel : public FilmKernel {
public:
    explicit FalseColorsKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_falseColor", state, wait_until_completed) {}

    Sight sight() const override {
        return state().output.false_colors.scale_enabled ? Sight::Whole : Sight::Strip;
    }
    void work() override;

private:
    /// Lays one picture of the legend over the source.
    void draw_legend(std::string_view part, const TexturePointer& source) const;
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
