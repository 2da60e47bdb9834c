#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Shows the picture in a film gate, between its neighbours on the film, as a scan of the whole film does.
class OverscanKernel : public FilmKernel {
public:
    explicit OverscanKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_overscan_overlay", state, wait_until_completed)
        , m_transform(queue, "kernel_transformation", wait_until_completed) {}

    /// These later stages spare the perforations. Null stands for a stage that the chain lacks.
    void set_mask_receivers(std::vector<std::shared_ptr<FilmKernel>> stages) {
        m_maskReceivers = std::move(stages);
    }

    Sight sight() const override { return Sight::Whole; }
    void work() override;

private:
    void processWithoutGate();

    Function m_transform;
    std::vector<std::shared_ptr<FilmKernel>> m_maskReceivers;
};

} // namespace orvitone
