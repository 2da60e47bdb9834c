/*
 * Makes the sheet of keyboard shortcuts from the registered commands: it gathers those with a
 * hotkey and a description, sorts them, and cuts the sorted row into groups wherever the name
 * changes.
 */
#include "commands/HotkeySheet.h"

#include "commands/CommandManager.h"

#include <algorithm>

namespace {
QStringList keyCaps(const CommandDefinition& command) {
    QStringList keys = command.hotkey.parts();
    if (!command.sheetKeys.isEmpty()) {
        // The key's name is last in parts(), behind the modifiers: Ctrl+1 with sheetKeys "1 2 3"
        // gives Ctrl, 1, 2, 3. The hotkey has to be set, or the list would be empty here.
        keys.removeLast();
        keys << command.sheetKeys.simplified().split(u' ', Qt::SkipEmptyParts);
    }
    return keys;
}
} // namespace

std::vector<HotkeySheetGroup> buildHotkeySheet() {
    std::vector<const Command*> described;
    for (const auto& [key, command] : CommandManager::instance().commands())
        if (command->definition.hotkey.isSet() && !command->definition.sheetDescription.isEmpty())
            described.push_back(command.get());
    // Groups that the list doesn't know stand behind it, by name.
    std::ranges::sort(described, {}, [](const Command* command) {
        const std::string& group = command->definition.sheetGroup;
        // 0 for the first group, 8 for an unknown one. Within a group the serial brings back the
        // order that the hash map doesn't keep.
        const auto place = std::ranges::find(kHotkeySheetGroups, group) - kHotkeySheetGroups.begin();
        return std::tuple(place, group, command->serial);
    });

    std::vector<HotkeySheetGroup> sheet;
    for (const Command* const command : described) {
        const CommandDefinition& definition = command->definition;
        if (sheet.empty() || sheet.back().name != definition.sheetGroup)
            sheet.push_back({definition.sheetGroup, {}});
        sheet.back().items.push_back({keyCaps(definition), definition.sheetDescription});
    }
    return sheet;
}
