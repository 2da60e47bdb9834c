#pragma once

#include "processor/FilmKernel.h"
#include "states/PatchCache.h"

namespace orvitone {

/// Dust, scratches and hairs on the film. Each render has others, unless the state freezes them.
class FilmDamageKernel : public FilmKernel {
public:
    explicit FilmDamageKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_patch_overlay", state, wait_until_completed) {}

    Sight sight() const override { return Sight::Whole; }
    void work() override;

private:
    void drawPatches(const states::PatchState& type);
    void drawPatch(const PatchParams& patch, const TexturePointer& picture, float opacity,
                   const states::PatchState& type);
};

} // namespace orvitone
