#include "commands/definitions/Commands.h"

void commands::addAllCommandsTo(CommandManager& manager) {
    addCommonCommandsTo(manager);
    addEditorCommandsTo(manager);
    addBrowserCommandsTo(manager);
    addExportCommandsTo(manager);
    addGlobalCommandsTo(manager);
    addVariantsCommandsTo(manager);
}
