#pragma once

#include "gpu/Planes.h"
#include "processor/ReducedCopy.h"

#include <optional>

namespace orvitone {

/// What both kinds of grain share. They soften the picture first, and look different each time.
class GrainKernel : public FilmKernel {
public:
    Sight sight() const override;
    int margin() const override;
    std::size_t memory(std::size_t strip) const override;
    void look(const cv::Rect& part) override { m_copy->add(get_source(), place(), part); }

protected:
    GrainKernel(CommandQueue queue, const std::string& kernel, const State& state, bool wait_until_completed)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_grain(queue, kernel, wait_until_completed) {}

    /// How many texels of the canvas that grain is made for one pixel covers, if the picture shows this part
    /// of the frame.
    float canvasScale(math::float2 part) const;
    /// Settles how far the film resolves the picture.
    void set_softness(float canvasScale, float factor);
    /// The components of the source, as sharp as that.
    Planes softened();
    /// Of the colours' own grain against that of all.
    float colorfulness() const;

    WideFunction m_grain;

private:
    /// Whether it softens by a blur.
    bool blurs() const { return m_radius > 0 && m_weights.empty(); }
    PictureBuffer blur(const PictureBuffer& copy) const;

    float m_radius = 0;                ///< of the softening
    std::vector<float> m_weights;      ///< for a film that is softened by them, else empty
    std::optional<ReducedCopy> m_copy; ///< for a wide blur
};

/// The clumps of a film's emulsion.
class FilmGrainKernel : public GrainKernel {
public:
    explicit FilmGrainKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GrainKernel(queue, "kernel_film_grain_resampler", state, wait_until_completed)
        , m_generator(queue, "kernel_film_grain_generator", wait_until_completed) {}

    void begin(std::array<int, 2> picture) override;
    std::size_t memory(std::size_t strip) const override {
        return GrainKernel::memory(strip) + m_noise->get_length();
    }
    void work() override;

private:
    WideFunction m_generator;
    /// The grain of the frame: the texels that the pixels need, each pixel by `step` after the one before.
    MemoryPointer m_noise;
    int m_stride = 0;
    std::array<int, 2> m_places{};
    math::float2 m_step{};
    int m_first = 0; ///< that the first pixel needs
};

/// The noise of a scanner.
class ScanGrainKernel : public GrainKernel {
public:
    explicit ScanGrainKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GrainKernel(queue, "kernel_scan_grain", state, wait_until_completed) {}

    void begin(std::array<int, 2> picture) override;
    void work() override;

private:
    float m_timer = 0;
};

} // namespace orvitone
