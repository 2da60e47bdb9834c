#pragma once

#include "processor/FilmKernel.h"
#include "states/FilmArt.h"

#include <array>
#include <random>

namespace orvitone {

/// What chance decides about one patch of film damage.
struct PatchParams {
    std::array<float, 2> position{}; ///< of its centre, in fractions of the picture
    std::array<float, 2> scale{};
    float angle = 0;
    std::array<float, 9> warp{}; ///< the rows of a perspective matrix
    bool flip_horizontal = false;
    bool flip_vertical = false;
    bool inverse = false; ///< a dark patch
};

/// Dust, scratches and hairs on the film. Each render has others, unless the state freezes them: then they
/// follow from its seed.
class FilmDamageKernel : public FilmKernel {
public:
    explicit FilmDamageKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_patch_overlay", state, wait_until_completed) {}

    Sight sight() const override { return Sight::Whole; }
    void work() override;

private:
    std::mt19937_64 chanceFor(const std::string& purpose) const;
    void drawPatches(const states::PatchState& type);
    void drawPatch(const PatchParams& patch, const TexturePointer& picture, float opacity,
                   const states::PatchState& type);
};

} // namespace orvitone
