#include "commands/definitions/Commands.h"

void commands::addAllCommandsTo(CommandManager& manager) {
    addCommonCommandsTo(manager);
    addEditorCommandsTo(manager);
    addBrowserCommandsTo(manager);
    addGlobalCommandsTo(manager);
    addVariantsCommandsTo(manager);
}
