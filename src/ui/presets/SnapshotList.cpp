/*
 * Keeps the items in step with the catalog's snapshots of the current image. A published UI state,
 * a newly activated image and the list's being shown all lead to refresh, which asks the catalog
 * again but touches the items only if the ids differ. A click stores the id and leaves the
 * applying to a command.
 */
#include "ui/presets/SnapshotList.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "commands/CommandManager.h"
#include "engine/EditManager.h"
#include "ui/presets/SnapshotItem.h"

#include <algorithm>

SnapshotList::SnapshotList(QWidget* parent)
    : BaseListView(ScrollDirection::Vertical, parent) {
    setObjectName(QStringLiteral("SnapshotList"));
    spacing = {4, 4};
    EditManager& manager = EditManager::instance();
    subscriptions += UIStateService::instance().stateSubject.subscribe([this](const UIState& ui) {
        // Emptying the list makes refresh create new items, at the current thumbnail size.
        if (ui.editor.snapshotListRebuild)
            clear();
        refresh();
    });
    subscriptions += manager.contextActivated.subscribe([this](int) { refresh(); });
    // After any other edit the image no longer shows the snapshot.
    subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings& edits) {
        if (!edits.snapshotLoaded && !edits.noHistory)
            selectItem(nullptr);
    });
}

void SnapshotList::showEvent(QShowEvent* event) {
    BaseListView::showEvent(event);
    // While hidden, refresh returns early, so whatever changed meanwhile is caught up with here.
    refresh();
}

void SnapshotList::refresh() {
    EditManager& manager = EditManager::instance();
    if (!isVisible() || !manager.hasActiveRenderer())
        return;
    const std::string& image = manager.currentContext().path;
    const auto entry = catalogInstance().findEntryByPath(image);
    // An image without a catalog entry has no snapshots, and the empty result removes the items of
    // the image before.
    const auto snapshots =
        entry ? catalogInstance().listSnapshots(entry->entry_id) : std::vector<CatalogSnapshot>();
    // The usual end, as most UI states change no snapshot. The highlight stays as it is too.
    if (std::ranges::equal(keys, snapshots, {}, {}, &CatalogSnapshot::id))
        return;
    const bool large = uiState().editor.tools.largeThumbnails;
    itemSize = SnapshotItem::sizeOf(large);
    std::vector<BaseListItem*> shown;
    for (const CatalogSnapshot& snapshot : snapshots) {
        // Reusing an item saves loading and rendering its picture again.
        BaseListItem* const known = findItem(snapshot.id);
        shown.push_back(known ? known : new SnapshotItem(snapshot, image, large));
    }
    setItems(shown);
    if (const BaseListItem* const chosen = findItem(uiState().editor.selection.snapshotId))
        selectItem(chosen);
}

void SnapshotList::onItemClicked(int index) {
    const std::string& id = keys[static_cast<std::size_t>(index)];
    UIStateService::instance().store([&](UIState& ui) { ui.editor.selection.snapshotId = id; });
    // The id goes along with the command as well as into the state stored before.
    CommandManager::instance().execute(ck::editor::tools::ApplySnapshot, {.snapshot = id});
}
