/*
 * Collects images from the editor, the filmstrip, the Browser, a folder or a project as batch
 * items and passes them to exportItems(). That function asks for the settings, starts the
 * processor and blocks in the progress dialog. Images open in the editor bring their settings from
 * their context; for the others the edit state is loaded.
 */
#include "ui/export/BatchExport.h"

#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "engine/EditManager.h"
#include "ui/export/BatchProgressDialog.h"
#include "ui/export/BatchSettingsDialog.h"

namespace {
// An empty id and an unknown project both give an empty name.
std::string projectName(const std::string& projectId) {
    const auto project = projectId.empty() ? std::nullopt : catalogInstance().getProject(projectId);
    return project ? project->name : std::string();
}

// Changes that aren't saved yet count as edits too, and the context's current settings are
// exported.
BatchItem itemOf(const EditContext& context) {
    return {context.path, context.hasSavedEdits || context.modified, context.settings};
}

// Without a stored edit state the item gets default settings and counts as unedited.
BatchItem itemOf(const SelectionItem& item) {
    const auto settings = loadItemEditState(item);
    return {item.path, settings.has_value(), settings.value_or(EditSettings())};
}

bool exportItems(std::vector<BatchItem> items, const std::string& projectId) {
    BatchJob job{std::move(items), projectName(projectId), {}};
    if (BatchSettingsDialog(job).exec() != QDialog::Accepted)
        return false;
    // Read only after the dialog was accepted, and from the store: the job that the dialog was
    // given has empty settings.
    job.settings = SettingsStore::instance().settings.batch;
    BatchProcessor& processor = BatchProcessor::instance();
    processor.start(std::move(job));
    BatchProgressDialog().exec();
    // The program's end closes the dialog too.
    processor.requestStop();
    // The list of failures has no lock, so the worker must have ended before it is read below.
    // After a stop this can last until the image in progress is done.
    processor.waitUntilEnded();
    return processor.isFinished() && processor.failures().empty();
}
} // namespace

bool exportCurrentEditorContext() {
    EditManager& manager = EditManager::instance();
    // The index is checked first, so that the current context is only asked for when there is one.
    return manager.activeIndex() >= 0 && exportItems({itemOf(manager.currentContext())}, manager.project());
}

bool exportAllEditorContexts() {
    EditManager& manager = EditManager::instance();
    std::vector<BatchItem> items;
    for (const EditContext& context : manager.contexts())
        items.push_back(itemOf(context));
    return exportItems(std::move(items), manager.project());
}

bool exportFilmstripItem(const std::string& imageFile) {
    EditManager& manager = EditManager::instance();
    const EditContext* const context = manager.findContext(imageFile);
    return context && exportItems({itemOf(*context)}, manager.project());
}

bool exportBrowserSelection(const BrowserSelection& selection) {
    std::vector<BatchItem> items;
    for (const SelectionItem& item : selection.targets())
        // The path of a slot that was deleted meanwhile isn't known.
        if (!item.slotId || catalogInstance().getProjectEntry(*item.slotId))
            items.push_back(itemOf(item));
    // The selected project only counts while the Browser lists a project; otherwise the images go
    // out as plain files.
    const bool ofProject = browserFoldersModel().listsProject();
    return exportItems(std::move(items), ofProject ? uiState().browser.projects.selectedId : std::string());
}

bool exportFolder(const std::string& folder) {
    std::vector<BatchItem> items;
    for (const ProjectEntryRow& row : browserFoldersModel().filteredFolderRows(folder))
        items.push_back(itemOf(SelectionItem{row.path, {}}));
    return exportItems(std::move(items), {});
}

bool exportProject(const std::string& projectId) {
    if (!catalogInstance().getProject(projectId))
        return false;
    std::vector<BatchItem> items;
    // Each row passes on its entry id with the path, so that the edits are loaded for that slot of
    // the project.
    for (const ProjectEntryRow& row : catalogInstance().listProjectEntries(projectId))
        items.push_back(itemOf(SelectionItem{row.path, row.project_entry_id}));
    return exportItems(std::move(items), projectId);
}
