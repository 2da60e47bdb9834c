/*
 * Changes the edits of open images and stores them as snapshots in the catalog. An action first
 * finds its EditContext, the active one or one looked up by path or slot, and takes a null pointer
 * as nothing to do. Copied or applied edits are then fitted to the target and mostly written
 * through replaceEdits, which treats the active image differently from the others. Changes to
 * several images end with one notifyContextsChanged; snapshot changes are made known through
 * UIStateService.
 */
#include "app/Files.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "commands/definitions/EditorActions.h"
#include "engine/EditManager.h"
#include "engine/EditTransfer.h"
#include "presets/PresetsManager.h"
#include "states/Profiles.h"
#include "ui/dialogs/Dialogs.h"

namespace {
EditManager& manager() {
    return EditManager::instance();
}

// Asks for the renderer first, so the manager's current context is used just when there is an
// active image. Callers rely on null to mean none.
EditContext* currentContext() {
    return manager().hasActiveRenderer() ? &manager().currentContext() : nullptr;
}

/// The active image is rendered anew, the others hear of it when they become active.
void replaceEdits(EditContext& target, EditSettings edits) {
    // Compares addresses, so target must be the manager's own context. A copy would be taken for
    // an inactive image and its edits would never reach the screen.
    if (&target == currentContext()) {
        manager().setEditSettings(edits, true, false);
        return;
    }
    // This path bypasses setEditSettings, so the change has to be marked here.
    target.settings = std::move(edits);
    target.modified = true;
}

/// With the crop.
void giveEdits(EditContext& target, const EditSettings& edits) {
    replaceEdits(target, editsFor(target.path, target.settings, edits));
}

bool pasteTo(EditContext* target) {
    if (!target || !manager().hasCopiedSettings())
        return false;
    // A paste goes through editsButCropFor, whereas applying to the filmstrip goes through
    // giveEdits and brings the crop along.
    replaceEdits(*target, editsButCropFor(target->settings, manager().copiedSettings()));
    return true;
}

bool copyFrom(const EditContext* source) {
    if (source)
        manager().copySettings(source->settings);
    return source;
}

bool applyToOthers(const EditContext* source) {
    if (!source)
        return false;
    // A copy, because the active image may be among the targets, and giving it edits calls into
    // the manager while the loop still runs.
    const EditSettings edits = source->settings;
    for (EditContext& context : manager().contexts())
        if (&context != source)
            giveEdits(context, edits);
    manager().notifyContextsChanged();
    return true;
}

/// The id of the image's catalog entry; empty when it could not be stored.
std::string storeSnapshot(const EditContext& image) {
    Catalog& catalog = catalogInstance();
    const std::string entry = catalog.getOrCreateEntryId(image.path);
    // An empty id stands for failure at both steps: without an entry no snapshot is tried, and
    // without a snapshot the selection stays as it was.
    const std::string snapshot =
        entry.empty() ? "" : catalog.createSnapshot(entry, "Snapshot " + nowMillisText(), image.settings);
    if (snapshot.empty())
        return {};
    // Selects the new snapshot. Both callers follow up with change or publish.
    UIStateService::instance().store([&](UIState& ui) { ui.editor.selection.snapshotId = snapshot; });
    return entry;
}

/// What was chosen for another image may still be remembered.
bool belongsToCurrentImage(const std::string& snapshot) {
    const auto stored = catalogInstance().getSnapshot(snapshot);
    const auto entry =
        currentContext() ? catalogInstance().findEntryByPath(currentContext()->path) : std::nullopt;
    // Both must be found and share the entry id; without an active image the answer is false.
    return stored && entry && stored->entry_id == entry->entry_id;
}

bool deleteIfConfirmed(const QString& question, const std::string& snapshot) {
    // Ownership is checked before asking, so the user isn't questioned about a snapshot that would
    // then be kept.
    if (!belongsToCurrentImage(snapshot) || !askConfirmation(question))
        return false;
    const bool deleted = catalogInstance().deleteSnapshot(snapshot);
    UIStateService::instance().publish();
    return deleted;
}
} // namespace

bool actions::resetAllEdits() {
    const EditSettings* const current = manager().currentEditSettings();
    if (!current)
        return false;
    EditSettings defaults;
    defaults.raw_mode = current->raw_mode; // its development begins anew, too
    // The order matters from here on: crop and state are overwritten after this call, so their
    // defaults win over whatever it took from the current edits.
    defaults = editsButCropFor(*current, defaults);
    defaults.crop = {};
    defaults.state = orvitone::makeDefaultState();
    // Must follow the new default state, which would otherwise replace the seed again.
    defaults.state.film_damage.keepSeedOf(current->state.film_damage);
    defaults.resetToDefaults = true;
    manager().setEditSettings(defaults, true, false);
    UIStateService::instance().publish();
    return true;
}

void actions::undoEdit() {
    UndoHistory::instance().undo();
}

void actions::redoEdit() {
    UndoHistory::instance().redo();
}

bool actions::restoreSavedEdits() {
    const auto saved = manager().lastSavedState();
    if (!saved)
        return false;
    // Replaces the state alone; crop and raw mode are fields of EditSettings beside it.
    manager().changeState([&](orvitone::State& state) { state = *saved; }, false);
    UIStateService::instance().publish();
    return true;
}

bool actions::addSnapshot() {
    const EditContext* const image = currentContext();
    const std::string entry = image ? storeSnapshot(*image) : std::string();
    if (entry.empty())
        return false;
    // Counted after storing, so 1 means that the image had no snapshot before. The panel then
    // opens; with a count of 2 the panels stay as they are, but change still runs for the new
    // selection.
    const bool isFirst = catalogInstance().listSnapshots(entry).size() == 1;
    UIStateService::instance().change([isFirst](UIState& ui) {
        if (isFirst)
            ui.editor.panels.function = ui.editor.panels.lastFunction = functionPage::snapshots;
    });
    return true;
}

bool actions::addSnapshotOfFile(const std::string& image) {
    const EditContext* const context = manager().findContext(image);
    if (!context || storeSnapshot(*context).empty())
        return false;
    UIStateService::instance().publish();
    return true;
}

void actions::applySnapshot(const std::string& snapshot) {
    manager().loadSnapshot(snapshot);
}

bool actions::deleteSelectedSnapshot() {
    const std::string selected = uiState().editor.selection.snapshotId; // may change while the user is asked
    return deleteIfConfirmed(QObject::tr("Delete selected Snapshot?"), selected);
}

bool actions::deleteSnapshot(const std::string& snapshot) {
    return deleteIfConfirmed(QObject::tr("Delete Snapshot?"), snapshot);
}

void actions::saveEditsToSnapshot() {
    showMessage(QObject::tr("Not implemented yet"));
}

bool actions::copyCurrentEdits() {
    return copyFrom(currentContext());
}

bool actions::copyEditsOfFile(const std::string& image) {
    return copyFrom(manager().findContext(image));
}

bool actions::pasteToCurrentEdits() {
    return pasteTo(currentContext());
}

bool actions::pasteEditsToFile(const std::string& image) {
    const bool pasted = pasteTo(manager().findContext(image));
    manager().notifyContextsChanged();
    return pasted;
}

bool actions::applyCurrentToFilmstrip() {
    return applyToOthers(currentContext());
}

bool actions::applyEditsOfFileToFilmstrip(const std::string& image) {
    return applyToOthers(manager().findContext(image));
}

bool actions::applyPresetToFilmstrip(const std::string& preset) {
    const PresetEntry* const entry = PresetsManager::instance().findPreset(preset);
    if (!entry || !currentContext())
        return false;
    orvitone::State look = entry->state;
    look.film_damage.seed = 0; // "Last Edits" has the dust of the active image
    for (EditContext& context : manager().contexts())
        if (&context != currentContext()) {
            context.settings.state = presetFor(context.settings.state, look);
            context.modified = true;
        }
    // The active image gets the entry itself, with its seed, and goes through the manager; the
    // loop above gave the others the look with seed 0.
    manager().applyPresetState(*entry);
    manager().notifyContextsChanged();
    return true;
}

bool actions::applySnapshotToFilmstrip(const std::string& snapshot) {
    const auto edits = catalogInstance().loadSnapshotEditState(snapshot);
    if (!edits)
        return false;
    // Includes the active image, unlike applyToOthers, since the edits come from the catalog and
    // not from an open image.
    for (EditContext& context : manager().contexts())
        giveEdits(context, *edits);
    manager().notifyContextsChanged();
    return true;
}
