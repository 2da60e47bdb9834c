#pragma once

#include <QStringList>
#include <array>
#include <string>
#include <vector>

/// The groups of the sheet of keyboard shortcuts.
namespace hotkeyGroup {
inline constexpr char global[] = "Global";
inline constexpr char browser[] = "Browser";
inline constexpr char rating[] = "Browser — Rating";
inline constexpr char fullscreenPreview[] = "Fullscreen Preview";
inline constexpr char editor[] = "Editor";
inline constexpr char filmPresets[] = "Editor — Film Presets";
inline constexpr char crop[] = "Editor — Crop";
inline constexpr char variants[] = "Variants";
} // namespace hotkeyGroup

/// In the order shown.
inline constexpr std::array kHotkeySheetGroups{
    hotkeyGroup::global, hotkeyGroup::browser,     hotkeyGroup::rating, hotkeyGroup::fullscreenPreview,
    hotkeyGroup::editor, hotkeyGroup::filmPresets, hotkeyGroup::crop,   hotkeyGroup::variants,
};

struct HotkeySheetItem {
    QStringList keys;
    QString description;
};

struct HotkeySheetGroup {
    std::string name;
    std::vector<HotkeySheetItem> items;
};

/// All described hotkeys of the commands registered now, in the order of their registration.
std::vector<HotkeySheetGroup> buildHotkeySheet();
