#include "commands/definitions/Commands.h"

void commands::addBrowserCommandsTo(CommandManager& manager) {
    manager.add({});
}
