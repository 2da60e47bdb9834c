#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/Commands.h"

namespace {
bool showVariants(const CommandArgs& args) {
    const auto& image = args.selection.contextItem;
    if (!image)
        return false;
    browserFoldersModel().variantsImagePath = image->path;
    UIStateService::instance().switchToVariants();
    return true;
}
} // namespace

void commands::addVariantsCommandsTo(CommandManager& manager) {
    manager.add({
        {.key = ck::browser::grid::Variants_Contextual,
         .title = tr("Variants"),
         .tooltip = tr("Variants"),
         .enabledPredicate = [] { return UIStateService::instance().isBrowserWorkspace(); },
         .action = showVariants},
        {.key = ck::variants::Cancel,
         .title = tr("Cancel"),
         .enabledPredicate = [] { return uiState().workspace == workspace::variants; },
         .action = [] { UIStateService::instance().switchToBrowser(); }},
    });
}
