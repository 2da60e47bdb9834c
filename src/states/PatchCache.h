#pragma once

#include "gpu/Texture.h"
#include "states/FilmArt.h"
#include "states/State.h"

#include <array>
#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <tuple>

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

/// A built-in picture as a texture, which all queues of a context share; empty if the picture is. Those that
/// were used last are kept. Any thread may call.
TexturePointer pictureTexture(CommandQueue queue, art::Picture picture);

} // namespace orvitone
