/*
 * Applies ratings and edits to the images that a browser command targets, and shows the result.
 * Rating, pasting and clearing follow one path: take the targets from the arguments, write to the
 * catalog, then notify the folders model. Copying leaves settings in EditManager, where pasting
 * finds them, so a paste returns false while EditManager holds none. The results of the catalog's
 * writes and of the single items are combined, so one failed image makes the action return false
 * although others may have changed.
 */
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/BrowserActions.h"
#include "engine/EditManager.h"
#include "engine/EditTransfer.h"
#include "imageio/ImageKinds.h"

#include <algorithm>
#include <opencv2/core/utility.hpp>
#include <ranges>

namespace {
/// False when there is no item, or the change failed for one of them.
template <class Change>
bool changeEach(const std::vector<SelectionItem>& items, Change change) {
    bool done = !items.empty();
    // The &= does not short-circuit, so a failure does not keep later items from being tried:
    // results of true, false, true mean three calls and a return value of false.
    for (const SelectionItem& item : items)
        done &= change(item);
    return done;
}

/// The tiles in view show them; those of RAW files have to be developed anew.
void showNewEdits(const std::vector<SelectionItem>& items) {
    const auto isRaw = [](const SelectionItem& item) { return isRawFile(item.path); };
    // The test comes first so that a selection without RAW files starts no grouped catalog change.
    if (std::ranges::any_of(items, isRaw))
        catalogInstance().changeTogether([&] {
            for (const SelectionItem& item : items | std::views::filter(isRaw))
                catalogInstance().forgetPreview(item.path, item.slotId.value_or(""));
        });
    // Notified after the previews are forgotten, so that a tile which reloads does not find the
    // one made with the old edits.
    for (const SelectionItem& item : items)
        browserFoldersModel().notifyItemChanged(selectionItemKey(item));
}

bool clearEditsOf(const SelectionItem& item) {
    Catalog& catalog = catalogInstance();
    // A slot has edits of its own in its project, apart from those of the file's catalog entry.
    // Clearing one must leave the other alone.
    if (item.slotId)
        return catalog.clearProjectEditState(*item.slotId);
    // Looks the entry up without creating one; a file that the catalog does not know gives false.
    const auto entry = catalog.findEntryByPath(item.path);
    return entry && catalog.clearEditState(entry->entry_id);
}
} // namespace

bool actions::setRating(int rating, const CommandArgs& args) {
    BrowserFoldersModel& model = browserFoldersModel();
    const std::vector<SelectionItem> targets = BrowserSelection::ofArgs(args).targets();
    if (targets.empty())
        return false;
    bool done = false;
    // Two results are needed: done is set inside the lambda and tells whether each rating was
    // accepted, saved tells whether the grouped change as a whole succeeded.
    const bool saved = catalogInstance().changeTogether([&] {
        done = changeEach(targets, [&](const SelectionItem& item) {
            // An item without a path gets an empty entry id and counts as failed, while the rest
            // are still rated.
            const std::string entry =
                item.path.empty() ? std::string() : catalogInstance().getOrCreateEntryId(item.path);
            return !entry.empty() && catalogInstance().setRating(entry, rating);
        });
    });
    // Also when they are as before: the stars that were clicked show it already.
    for (const SelectionItem& item : targets)
        model.notifyRatingChanged(item.path);
    model.updateStats();
    // The fullscreen preview publishes with its next step. Until then its picture stays listed and selected,
    // whatever the filter, and can be rated once more.
    if (UIStateService::instance().isBrowserWorkspace())
        UIStateService::instance().publish();
    return saved && done;
}

void actions::toggleRatingFilter(int rating) {
    UIStateService::instance().change([rating](UIState& ui) {
        // at() checks the range. A negative rating turns into a huge index through the cast and
        // throws as well.
        bool& shown = ui.browser.filter.ratingFilter.at(static_cast<std::size_t>(rating));
        shown = !shown;
    });
}

bool actions::copyEdits(const CommandArgs& args) {
    const std::vector<SelectionItem> targets = BrowserSelection::ofArgs(args).targets();
    // With several targets the first one is the source. If it has no edits, the settings copied
    // earlier stay as they are.
    const auto edits = targets.empty() ? std::nullopt : loadItemEditState(targets.front());
    if (edits)
        EditManager::instance().copySettings(EditManager::editsToOpen(targets.front().path, edits));
    return edits.has_value();
}

bool actions::pasteEdits(const CommandArgs& args) {
    if (!EditManager::instance().hasCopiedSettings())
        return false;
    const EditSettings copied = EditManager::instance().copiedSettings();
    std::vector<SelectionItem> targets = BrowserSelection::ofArgs(args).targets();
    // Nobody knows how to develop an image without its file.
    const auto lost = std::erase_if(targets, [](const SelectionItem& item) { return item.path.empty(); });
    // Sized before the loop so that every thread writes just its own elements, without a lock and
    // without the vector growing.
    std::vector<EditSettings> fitted(targets.size());
    cv::parallel_for_({0, static_cast<int>(targets.size())}, [&](const cv::Range& range) {
        for (auto i = static_cast<std::size_t>(range.start); i < static_cast<std::size_t>(range.end); ++i)
            fitted[i] =
                editsFor(targets[i].path,
                         EditManager::editsToOpen(targets[i].path, loadItemEditState(targets[i])), copied);
    });
    std::vector<std::string> paths;
    std::ranges::transform(targets, std::back_inserter(paths), &SelectionItem::path);
    // From here on entries, fitted and saved are matched to targets by index, so targets must not
    // be reordered or shortened.
    const std::vector<std::string> entries = catalogInstance().getOrCreateEntryIds(paths);
    std::vector<EditsToSave> edits;
    for (std::size_t i = 0; i < targets.size(); ++i)
        edits.push_back({entries[i], targets[i].slotId.value_or(""), fitted[i]});
    const std::vector<bool> saved = catalogInstance().saveEditStates(edits);
    std::vector<SelectionItem> changed;
    for (std::size_t i = 0; i < targets.size(); ++i)
        if (saved[i])
            changed.push_back(targets[i]);
    showNewEdits(changed);
    // With three images saved and one dropped for want of a file, lost is 1 and the result is
    // false. If no target had a file, saved is empty and the result is false too.
    return !saved.empty() && lost == 0 && std::ranges::count(saved, false) == 0;
}

bool actions::clearEdits(const CommandArgs& args) {
    const std::vector<SelectionItem> targets = BrowserSelection::ofArgs(args).targets();
    const bool any = std::ranges::any_of(targets, hasItemEditState);
    if (!any)
        return false;
    bool done = false;
    const bool saved = catalogInstance().changeTogether([&] {
        // Items without edits count as done, so a mixed selection can still succeed.
        done = changeEach(
            targets, [](const SelectionItem& item) { return !hasItemEditState(item) || clearEditsOf(item); });
    });
    if (saved)
        showNewEdits(targets);
    return saved && done;
}
