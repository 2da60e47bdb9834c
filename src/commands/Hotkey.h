#pragma once

#include <optional>
#include <set>

enum class HotkeyModifier { Ctrl = 1, Shift = 2, Alt = 4, Win = 8 };

using ModifierSet = std::set<HotkeyModifier>;

/// The modifier of a Qt key code; empty for every other key.
std::optional<HotkeyModifier> modifierBitForKey(int key);
