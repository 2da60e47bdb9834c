#include "commands/definitions/Commands.h"

void commands::addGlobalCommandsTo(CommandManager& manager) {
    manager.add({});
}
