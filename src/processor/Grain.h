#pragma once

#include "gpu/Planes.h"
#include "processor/FilmKernel.h"

namespace orvitone {

/// What both kinds of grain share. They soften the picture first, and look different each time.
class GrainKernel : public FilmKernel {
protected:
    GrainKernel(CommandQueue queue, const std::string& kernel, const State& state, bool wait_until_completed)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_grain(queue, kernel, wait_until_completed) {}

    /// How many texels of the canvas that grain is made for one pixel covers, if the picture shows this part
    /// of the frame.
    float canvasScale(math::float2 part) const;
    /// The components of the source, as sharp as the film resolves it.
    Planes softened(float canvasScale, float factor);
    /// Of the colours' own grain against that of all.
    float colorfulness() const;

    WideFunction m_grain;
};

/// The clumps of a film's emulsion.
class FilmGrainKernel : public GrainKernel {
public:
    explicit FilmGrainKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GrainKernel(queue, "kernel_film_grain_resampler", state, wait_until_completed)
        , m_generator(queue, "kernel_film_grain_generator", wait_until_completed) {}

    using FilmKernel::process;
    void process() override;

private:
    WideFunction m_generator;
};

/// The noise of a scanner.
class ScanGrainKernel : public GrainKernel {
public:
    explicit ScanGrainKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GrainKernel(queue, "kernel_scan_grain", state, wait_until_completed) {}

    using FilmKernel::process;
    void process() override;
};

} // namespace orvitone
