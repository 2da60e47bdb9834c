#include "states/PatchCache.h"

#include "gpu/Transfer.h"

#include <bit>
#include <cmath>

namespace orvitone {

PatchParamsCache::Key PatchParamsCache::keyOf(const states::PatchState& patch, int slot) {
    // Bits, since stored edits may hold any number, even one that isn't equal to itself.
    const auto whole = [](const states::RangedValue& setting) {
        return std::bit_cast<std::uint32_t>(std::trunc(setting.value));
    };
    return {patch.id, slot, {whole(patch.scale), whole(patch.size_balance), whole(patch.negative_balance)}};
}

int PatchParamsCache::pick_index(int index, const states::PatchState& patch, int slot) {
    const std::lock_guard guard(m_lock);
    return m_indices.try_emplace(keyOf(patch, slot), index).first->second;
}

PatchParams PatchParamsCache::params(const PatchParams& params, const states::PatchState& patch, int slot) {
    const std::lock_guard guard(m_lock);
    return m_params.try_emplace(keyOf(patch, slot), params).first->second;
}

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
    static std::mutex lock;
    static std::map<std::pair<CommandQueue, const char*>, TexturePointer> textures;
    const std::lock_guard guard(lock);
    TexturePointer& texture = textures[{queue, picture.data()}];
    if (!texture && !picture.empty()) {
        TextureInput input(queue);
        if (!input.load_image(picture))
            texture = input.get_texture();
    }
    return texture;
}

} // namespace orvitone
