#include "app/CommandKeys.h"
#include "commands/definitions/Commands.h"

void commands::addCommonCommandsTo(CommandManager& manager) {
    const auto always = [] { return true; };
    manager.add({
        // The text fields react to it.
        {.key = ck::global::RemoveEditFocus, .pressNeedsTextField = true, .enabledPredicate = always},
    });
}
