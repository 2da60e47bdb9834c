/*
 * Translates between the keys of the Browser's model and the images that commands act on.
 * makeItem() turns a key into path and slot, fromModel() gathers the selection with it, and
 * targets() picks the images to work on.
 */
#include "commands/CommandArgs.h"

#include "catalog/BrowserFoldersModel.h"
#include "catalog/Catalog.h"

const std::string& selectionItemKey(const SelectionItem& item) {
    return item.slotId ? *item.slotId : item.path;
}

std::optional<EditSettings> loadItemEditState(const SelectionItem& item) {
    return catalogInstance().loadSavedEdits(item.path, item.slotId.value_or(""));
}

bool hasItemEditState(const SelectionItem& item) {
    return !catalogInstance().savedEditsId(item.path, item.slotId.value_or("")).empty();
}

SelectionItem BrowserSelection::makeItem(const std::string& key) {
    const BrowserFoldersModel& model = browserFoldersModel();
    // While a project is listed the key is a slot's id and the path is looked up; otherwise the
    // key is the path itself.
    return model.listsProject() ? SelectionItem{model.pathForItem(key), key} : SelectionItem{key, {}};
}

BrowserSelection BrowserSelection::fromModel(const std::string& contextKey) {
    BrowserSelection selection;
    for (const std::string& key : browserFoldersModel().usableSelection())
        selection.items.push_back(makeItem(key));
    if (!contextKey.empty()) {
        selection.contextItem = makeItem(contextKey);
        selection.contextSelected = browserFoldersModel().isSelected(contextKey);
    }
    return selection;
}

BrowserSelection BrowserSelection::ofArgs(const CommandArgs& args) {
    return args.selection.isEmpty() ? fromModel() : args.selection;
}

std::vector<SelectionItem> BrowserSelection::targets() const {
    // With A and B selected, a menu on C gives C alone, a menu on A gives A and B.
    if (contextItem && (!contextSelected || items.empty()))
        return {*contextItem};
    return items;
}
