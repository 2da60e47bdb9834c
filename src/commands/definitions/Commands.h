#pragma once

#include "commands/CommandManager.h"
#include "commands/HotkeySheet.h"

/// The program's commands, a family in each file. Their order here is that on the sheet of keyboard
/// shortcuts.
namespace commands {
void addCommonCommandsTo(CommandManager& manager);
void addEditorCommandsTo(CommandManager& manager);
void addBrowserCommandsTo(CommandManager& manager);
void addGlobalCommandsTo(CommandManager& manager);
void addVariantsCommandsTo(CommandManager& manager);

void addAllCommandsTo(CommandManager& manager);
} // namespace commands
