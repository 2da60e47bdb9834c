/*
 * Keeps the first random draw for each patch of damage and gives it to every later caller with the
 * same key, whatever that caller has drawn itself. Indices and parameters have separate maps under
 * one lock.
 */
#include "states/PatchCache.h"

#include "gpu/RecentlyUsed.h"
#include "gpu/Transfer.h"

#include <bit>
#include <cmath>

namespace orvitone {

PatchParamsCache::Key PatchParamsCache::keyOf(const states::PatchState& patch, int slot) {
    // Bits, since stored edits may hold any number, even one that isn't equal to itself.
    const auto whole = [](const states::RangedValue& setting) {
        // Fractions are cut off, so a scale of 2.3 and one of 2.9 share an entry.
        return std::bit_cast<std::uint32_t>(std::trunc(setting.value));
    };
    return {patch.id, slot, {whole(patch.scale), whole(patch.size_balance), whole(patch.negative_balance)}};
}

int PatchParamsCache::pick_index(int index, const states::PatchState& patch, int slot) {
    const std::lock_guard guard(m_lock);
    // An existing entry stays: after a first call with 3, a call with 5 still returns 3.
    return m_indices.try_emplace(keyOf(patch, slot), index).first->second;
}

PatchParams PatchParamsCache::params(const PatchParams& params, const states::PatchState& patch, int slot) {
    const std::lock_guard guard(m_lock);
    return m_params.try_emplace(keyOf(patch, slot), params).first->second;
}

// From here on, the next value offered for a key is the one kept.
void PatchParamsCache::clear() {
    const std::lock_guard guard(m_lock);
    m_indices.clear();
    m_params.clear();
}

PatchParamsCache& patch_params_cache() {
    static PatchParamsCache cache;
    return cache;
}

TexturePointer pictureTexture(CommandQueue queue, art::Picture picture) {
    static RecentlyUsed<std::pair<cl_context, const char*>, TexturePointer> textures(128 << 20);
    return textures.get({opencl::Context(queue).context, picture.data()}, [&] {
        TextureInput input(queue, TextureDesc::HalfFloat);
        input.load_image(picture);
        return input.get_texture();
    });
}

} // namespace orvitone
