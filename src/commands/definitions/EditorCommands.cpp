#include "commands/definitions/Commands.h"

void commands::addEditorCommandsTo(CommandManager& manager) {
    manager.add({});
}
