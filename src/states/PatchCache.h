#pragma once

#include "gpu/Texture.h"
#include "states/FilmArt.h"
#include "states/State.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <tuple>

namespace orvitone {

/// How one patch of film damage is drawn, in the layout that the device reads.
struct PatchParams {
    float position[2]{}; ///< of its centre, in fractions of the picture
    float scale[2]{};
    float viewport_scale = 0;
    float angle = 0;
    float warp[9]{}; ///< row r, column c at r + 3c
    float opacity = 0;
    float chromaticity = 0;
    std::uint32_t flip_vertical = 0;
    std::uint32_t flip_horizontal = 0;
    std::uint32_t inverse = 0; ///< 1: a dark patch
    std::uint32_t overlay = 0;
    std::uint32_t mask_mode = 0;
};
static_assert(sizeof(PatchParams) == 88);

/// What frozen film damage drew first, so that every later render draws the same. Any thread may call.
class PatchParamsCache {
public:
    /// The picture, or the parameters, first given for a slot of a damage type with these settings.
    int pick_index(int index, const states::PatchState& patch, int slot);
    PatchParams params(const PatchParams& params, const states::PatchState& patch, int slot);

    void clear();

private:
    /// Damage type, slot, and whole scale, size balance and negative balance.
    using Key = std::tuple<std::string, int, std::array<std::uint32_t, 3>>;
    static Key keyOf(const states::PatchState& patch, int slot);

    std::mutex m_lock;
    std::map<Key, int> m_indices;
    std::map<Key, PatchParams> m_params;
};

PatchParamsCache& patch_params_cache();

/// A built-in picture as a texture of floats, made once a queue; empty if the picture is. Any thread may
/// call.
TexturePointer pictureTexture(CommandQueue queue, art::Picture picture);

} // namespace orvitone
