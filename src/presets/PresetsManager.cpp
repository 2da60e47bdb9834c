#include "presets/PresetsManager.h"

#include <algorithm>

namespace {
template <size_t Size>
int indexOf(const std::array<PresetsManager::Choice, Size>& choices, const std::string& id) {
    const auto found = std::ranges::find(choices, id, &PresetsManager::Choice::id);
    return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}
} // namespace

PresetsManager& PresetsManager::instance() {
    static PresetsManager manager;
    return manager;
}

int PresetsManager::sortModeIndex(const std::string& id) const {
    return indexOf(sortModes, id);
}

int PresetsManager::categoryIndex(const std::string& id) const {
    return indexOf(categories, id);
}
