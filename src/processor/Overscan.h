#pragma once

#include "processor/FilmKernel.h"

namespace orvitone {

/// Shows the picture in a film gate, between its neighbours on the film, as a scan of the whole film does.
class OverscanKernel : public FilmKernel {
public:
    explicit OverscanKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_filmGate(queue, "kernel_film_gate", wait_until_completed) {}

    /// These later stages spare the perforations. Null stands for a stage that the chain lacks.
    void set_gate_receivers(std::vector<std::shared_ptr<FilmKernel>> stages) {
        m_gateReceivers = std::move(stages);
    }

    Sight sight() const override { return gate().pixels ? Sight::Whole : Sight::Strip; }
    void begin(std::array<int, 2> picture) override;
    void work() override;

private:
    void workWithoutGate();

    WideFunction m_filmGate;
    // How the picture lies behind the gate.
    math::float2 m_shift;
    float m_zoom = 1;
    ORVT_Vignette m_vignette{};
    float m_gain = 1; ///< of the light on the gate
    std::vector<std::shared_ptr<FilmKernel>> m_gateReceivers;
};

} // namespace orvitone
