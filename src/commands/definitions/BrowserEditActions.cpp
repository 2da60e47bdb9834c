#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/BrowserActions.h"
#include "edit/EditTransfer.h"
#include "engine/EditManager.h"
#include "imageio/ImageKinds.h"

#include <algorithm>
#include <opencv2/core/utility.hpp>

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
    // The fullscreen preview publishes with its next step. Until then its picture stays listed and selected,
    // whatever the filter, and can be rated once more.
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
    std::vector<SelectionItem> targets = BrowserSelection::ofArgs(args).targets();
    // Nobody knows how to develop an image without its file.
    const auto lost = std::erase_if(targets, [](const SelectionItem& item) { return item.path.empty(); });
    std::vector<EditSettings> fitted(targets.size());
    cv::parallel_for_({0, static_cast<int>(targets.size())}, [&](const cv::Range& range) {
        for (auto i = static_cast<std::size_t>(range.start); i < static_cast<std::size_t>(range.end); ++i)
            fitted[i] =
                editsFor(EditManager::editsToOpen(targets[i].path, loadItemEditState(targets[i])), copied);
    });
    std::vector<EditsToSave> edits;
    for (std::size_t i = 0; i < targets.size(); ++i)
        if (targets[i].slotId)
            edits.push_back({{}, *targets[i].slotId, fitted[i]});
        else
            edits.push_back({catalogInstance().getOrCreateEntryId(targets[i].path), {}, fitted[i]});
    const std::vector<bool> saved = catalogInstance().saveEditStates(edits);
    for (std::size_t i = 0; i < targets.size(); ++i)
        if (saved[i])
            showNewEdits(targets[i]);
    return !saved.empty() && lost == 0 && std::ranges::count(saved, false) == 0;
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
