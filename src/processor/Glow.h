#pragma once

#include "processor/ReducedCopy.h"

#include <optional>

namespace orvitone {

/// What halation and bloom share: both spread light in a smaller copy of the picture, and lay it over the
/// whole one.
class GlowKernel : public FilmKernel {
public:
    Sight sight() const override { return Sight::Reduced; }

protected:
    GlowKernel(CommandQueue queue, const State& state, bool wait_until_completed)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_glow(queue, "kernel_glow", wait_until_completed) {}

    /// Brings the source into the destination with the light of one of them or both; an empty one adds
    /// nothing.
    void lay_light(const PictureBuffer& halation, const PictureBuffer& bloom);

private:
    WideFunction m_glow;
};

/// One of them.
class LightKernel : public GlowKernel {
public:
    void begin(std::array<int, 2> picture) override;
    int margin() const override { return m_copy->margin(); }
    void look(const cv::Rect& part) override { m_copy->add(get_source(), place(), part); }

    /// The light of the picture that it has seen, spread at a reduced size.
    const PictureBuffer& light() {
        return m_copy->result([this](const PictureBuffer& copy) { return make_light(copy); });
    }

protected:
    using GlowKernel::GlowKernel;
    const ReducedCopy& copy() const { return *m_copy; }

private:
    virtual ReducedCopy make_copy() const = 0;
    virtual PictureBuffer make_light(const PictureBuffer& copy) const = 0;

    std::optional<ReducedCopy> m_copy;
};

} // namespace orvitone
