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

    void begin(std::array<int, 2> picture) override;
    std::size_t memory(std::size_t strip) const override { return readsCopy() ? strip : 0; }
    void work() override;

private:
    /// Patches may lie on each other. Where a kernel can't read the image that it writes, it reads a copy.
    bool readsCopy() const { return !context().reachesTexels(); }
    /// One speck, scratch or hair.
    struct Patch {
        TexturePointer picture;
        std::array<math::float3, 3> toPicture; ///< the rows of a matrix
        cv::Rect area;                         ///< that it covers
        int samples;
        float opacity;
        float chromaticity;
        bool inverse;
    };
    std::mt19937_64 chanceFor(const std::string& purpose) const;
    void addPatches(const states::PatchState& type);
    void addPatch(const PatchParams& patch, const TexturePointer& picture, float opacity,
                  const states::PatchState& type);

    std::vector<Patch> m_patches;
};

} // namespace orvitone
