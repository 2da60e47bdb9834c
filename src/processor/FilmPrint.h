#pragma once

#include "gpu/CLut.h"
#include "processor/FilmKernel.h"

#include <optional>

namespace orvitone {

/// Prints the negative with the exposure, contrast and colour density of the state.
class FilmPrintKernel : public FilmKernel {
public:
    explicit FilmPrintKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_film_print", state, wait_until_completed) {}

    void update(const State& state) override;
    void work() override;

private:
    void setup(CommandEncoder& encoder) override;
    float opacity() const;
    Lut3D bake() const;

    std::optional<Lut3D> m_lut; ///< empty until the state is baked
};

} // namespace orvitone
