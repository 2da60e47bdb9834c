#pragma once

#include "processor/Bloom.h"
#include "processor/Halation.h"

namespace orvitone {

/// Halation and bloom: both come of the light in the picture, not of each other's.
class HalationBloomMixer : public GlowKernel {
public:
    explicit HalationBloomMixer(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : GlowKernel(queue, state, wait_until_completed) {}

    void begin(std::array<int, 2> picture) override;
    int margin() const override;
    std::size_t memory(std::size_t strip) const override;
    void look(const cv::Rect& part) override;
    void work() override;

private:
    std::vector<LightKernel*> lights() const;

    // Null when they add nothing.
    std::unique_ptr<HalationKernel> m_halation;
    std::unique_ptr<FilmBloomKernel> m_bloom;
};

} // namespace orvitone
