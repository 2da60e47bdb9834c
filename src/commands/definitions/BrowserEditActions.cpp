#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/BrowserActions.h"
#include "edit/EditTransfer.h"
#include "engine/EditManager.h"
#include "imageio/ImageKinds.h"

#include <algorithm>

namespace {
/// False when there is no item, or the change failed for one of them.
template <class Change>
bool changeEach(const std::vector<SelectionItem>& items, Change change) {
    bool done = !items.empty();
    for (const SelectionItem& item : items)
        done &= change(item);
    return done;
}

/// The tile in view shows them; that of a RAW file has to be developed anew.
void showNewEdits(const SelectionItem& item) {
    if (isRawFile(item.path))
        catalogInstance().forgetPreview(item.path, item.slotId.value_or(""));
    browserFoldersModel().notifyItemChanged(selectionItemKey(item));
}

bool saveEdits(const SelectionItem& item, const EditSettings& edits) {
    Catalog& catalog = catalogInstance();
    if (item.slotId)
        return catalog.saveProjectEditState(*item.slotId, edits);
    const std::string entry = catalog.getOrCreateEntryId(item.path);
    return !entry.empty() && catalog.saveEditState(entry, edits);
}

bool clearEditsOf(const SelectionItem& item) {
    Catalog& catalog = catalogInstance();
    if (item.slotId)
        return catalog.clearProjectEditState(*item.slotId);
    const auto entry = catalog.findEntryByPath(item.path);
    return entry && catalog.clearEditState(entry->entry_id);
}
} // namespace

bool actions::setRating(int rating, const CommandArgs& args) {
    BrowserFoldersModel& model = browserFoldersModel();
    const bool done = changeEach(BrowserSelection::ofArgs(args).targets(), [&](const SelectionItem& item) {
        const std::string entry =
            item.path.empty() ? std::string() : catalogInstance().getOrCreateEntryId(item.path);
        if (entry.empty() || !catalogInstance().setRating(entry, rating))
            return false;
        model.notifyRatingChanged(item.path);
        return true;
    });
    model.updateStats();
    // The preview steps through the listing as it was opened.
    if (UIStateService::instance().isBrowserWorkspace())
        UIStateService::instance().publish();
    return done;
}

void actions::toggleRatingFilter(int rating) {
    UIStateService::instance().change([rating](UIState& ui) {
        bool& shown = ui.browser.filter.ratingFilter.at(static_cast<std::size_t>(rating));
        shown = !shown;
    });
}

bool actions::copyEdits(const CommandArgs& args) {
    const std::vector<SelectionItem> targets = BrowserSelection::ofArgs(args).targets();
    const auto edits = targets.empty() ? std::nullopt : loadItemEditState(targets.front());
    if (edits)
        EditManager::instance().copySettings(*edits);
    return edits.has_value();
}

bool actions::pasteEdits(const CommandArgs& args) {
    if (!EditManager::instance().hasCopiedSettings())
        return false;
    const EditSettings copied = EditManager::instance().copiedSettings();
    return changeEach(BrowserSelection::ofArgs(args).targets(), [&](const SelectionItem& item) {
        // Without its file nobody knows how to develop it.
        if (item.path.empty())
            return false;
        const EditSettings present = EditManager::editsToOpen(item.path, loadItemEditState(item));
        if (!saveEdits(item, editsFor(present, copied)))
            return false;
        showNewEdits(item);
        return true;
    });
}

bool actions::clearEdits(const CommandArgs& args) {
    const std::vector<SelectionItem> targets = BrowserSelection::ofArgs(args).targets();
    const bool any = std::ranges::any_of(targets, hasItemEditState);
    const bool done = changeEach(targets, [](const SelectionItem& item) {
        const bool cleared = !hasItemEditState(item) || clearEditsOf(item);
        showNewEdits(item);
        return cleared;
    });
    return any && done;
}
