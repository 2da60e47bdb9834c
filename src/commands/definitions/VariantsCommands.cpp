/*
 * Registers the command that leaves the variants workspace for the browser; it is enabled only
 * while that workspace is shown.
 */
#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/definitions/Commands.h"

void commands::addVariantsCommandsTo(CommandManager& manager) {
    manager.add({
        {.key = ck::variants::Cancel,
         .title = tr("Cancel"),
         .enabledPredicate = [] { return uiState().workspace == workspace::variants; },
         .action = [] { UIStateService::instance().switchToBrowser(); }},
    });
}
