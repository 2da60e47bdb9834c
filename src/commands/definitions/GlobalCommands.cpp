/*
 * Registers the command that shows an image's metadata; its predicate enables it while just one
 * image is looked at.
 */
#include "app/CommandKeys.h"
#include "commands/definitions/Commands.h"
#include "commands/definitions/GlobalActions.h"

void commands::addGlobalCommandsTo(CommandManager& manager) {
    manager.add({
        {.key = ck::global::ShowMetadata,
         .title = tr("Show Metadata"),
         .tooltip = tr("Show Metadata"),
         .enabledPredicate = actions::canShowMetadata,
         .action = actions::showMetadata},
    });
}
