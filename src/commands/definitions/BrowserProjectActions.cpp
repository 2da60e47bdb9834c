/*
 * Creates, copies, renames and deletes projects, and puts images into them or takes them out.
 * Adding runs through addTo, which handles slots and plain files separately and compares the
 * number added with the number asked for; addToExisting and addToNew decide around it whether the
 * project becomes the selected one. Names and confirmations are asked for before the catalog is
 * touched, so cancelling changes nothing. Changes that can take images from the shown project
 * refresh the listing before they publish the state.
 */
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/BrowserActions.h"
#include "ui/dialogs/Dialogs.h"

namespace {
Catalog& catalog() {
    return catalogInstance();
}

void selectProject(const std::string& project) {
    // Project and panel are set in one change, so that no state is seen with the panel of projects
    // but the former selection.
    UIStateService::instance().change([&](UIState& ui) {
        ui.browser.projects.selectedId = project;
        ui.browser.panels.function = ui.browser.panels.lastFunction = functionPage::projects;
    });
}

/// After the project that may be shown has lost images.
void showProjectsAnew() {
    browserFoldersModel().refreshListing();
    UIStateService::instance().publish();
}

std::optional<QString> askProjectName() {
    const auto name = askText(QObject::tr("Create Project"), QObject::tr("Enter a Name for new Project:"),
                              QObject::tr("New Project Name"));
    // A cancelled dialog and an empty name come out alike, as nullopt, so the caller has one case
    // to handle.
    return name && !name->isEmpty() ? name : std::nullopt;
}

/// Slots take their own edits along, files those of the catalog. False when some image is missing after.
bool addTo(const std::string& project, const std::vector<SelectionItem>& items) {
    std::vector<std::string> slots, files;
    for (const SelectionItem& item : items)
        item.slotId ? slots.push_back(*item.slotId) : files.push_back(item.path);
    std::vector<std::string> entries = catalog().getOrCreateEntryIds(files);
    // Files without an entry come back as empty ids. They are dropped here and make the count
    // below fall short.
    std::erase(entries, "");
    const std::size_t added = catalog().copyToProject(project, slots).size() +
                              catalog().addToProject(project, entries, true).size();
    // With two slots and three files of which one gets no entry, 4 images are added for 5 items,
    // and the result is false although the 4 stay in the project.
    return !items.empty() && added == items.size();
}

bool addToExisting(const std::string& project, const std::vector<SelectionItem>& items) {
    // Read before adding: the browser goes to the project just when this call brings in its first
    // images. Adding to a project that already has some leaves the user where they are.
    const bool wasEmpty = catalog().countProjectEntries(project) == 0;
    const bool added = addTo(project, items);
    if (wasEmpty && catalog().countProjectEntries(project) > 0)
        selectProject(project);
    return added;
}

bool addToNew(const std::vector<SelectionItem>& items) {
    const auto name = askProjectName();
    const std::string project = name ? catalog().createProject(name->toStdString()) : std::string();
    // Covers a cancelled question as well as a failed creation, both of which leave the id empty.
    if (project.empty())
        return false;
    const bool added = addTo(project, items);
    // The project exists by now, so it is selected even if some image could not be added.
    selectProject(project);
    return added;
}

/// The image that a menu was opened on, as a file: a single image brings the edits of its file into a
/// project, also when it is a slot of another one.
std::vector<SelectionItem> clickedFile(const CommandArgs& args) {
    const auto& clicked = args.selection.contextItem;
    // The slot id is left empty on purpose: addTo then takes the item for a file and goes by its
    // catalog entry.
    return clicked && !clicked->path.empty() ? std::vector{SelectionItem{clicked->path, {}}}
                                             : std::vector<SelectionItem>();
}

bool removeFromSelected(const std::vector<std::string>& slots) {
    const std::string selected = uiState().browser.projects.selectedId; // may change while the GUI waits
    const bool removed = catalog().removeFromProject(selected, slots);
    showProjectsAnew();
    return removed;
}
} // namespace

bool actions::createProject() {
    const auto name = askText(QObject::tr("Create project"), QObject::tr("Enter a name for new project:"),
                              QObject::tr("New project name"));
    // The name is tested first, so a cancelled dialog creates no project.
    if (!name || catalog().createProject(name->toStdString()).empty())
        return false;
    UIStateService::instance().publish();
    return true;
}

bool actions::deleteSelectedProject() {
    const std::string selected = uiState().browser.projects.selectedId; // may change while the user is asked
    return deleteProject(selected);
}

bool actions::deleteProject(const std::string& project) {
    // Looked up first because the question shows the name; an unknown id ends here without asking.
    const auto found = catalog().getProject(project);
    if (!found || !askConfirmation(QObject::tr("You are about to delete:\n\n%1\n\nDelete the project?")
                                       .arg(QString::fromStdString(found->name))))
        return false;
    const bool deleted = catalog().deleteProject(project);
    showProjectsAnew();
    return deleted;
}

bool actions::cloneProject(const std::string& project) {
    const auto source = catalog().getProject(project);
    const auto name =
        source ? askText(QObject::tr("Clone project"), QObject::tr("Enter a name for new project:"),
                         QObject::tr("%1 - cloned").arg(QString::fromStdString(source->name)))
               : std::nullopt;
    // Each step depends on the one before: without a source no name is asked for, and without a
    // name no project is created.
    const std::string clone = name ? catalog().createProject(name->toStdString()) : std::string();
    if (clone.empty())
        return false;
    std::vector<std::string> slots;
    for (const ProjectEntryRow& row : catalog().listProjectEntries(project))
        slots.push_back(row.project_entry_id);
    // Fewer copies than slots give false, but the new project stays with those that were copied.
    const bool copied = catalog().copyToProject(clone, slots).size() == slots.size();
    UIStateService::instance().publish();
    return copied;
}

bool actions::renameProject(const std::string& project) {
    const auto present = catalog().getProject(project);
    const auto name =
        present ? askText(QObject::tr("Rename project"), QObject::tr("Enter a new name for the project:"),
                          QString::fromStdString(present->name))
                : std::nullopt;
    if (!name)
        return false;
    const bool renamed = catalog().renameProject(project, name->toStdString());
    // Published after a failure too, so that the views show the name the catalog really has.
    UIStateService::instance().publish();
    return renamed;
}

bool actions::addSelectionToProject(const CommandArgs& args) {
    // Without a project in the arguments the id is empty, and it is left to the catalog to find
    // nothing under it.
    return addToExisting(args.project.value_or(""), BrowserSelection::ofArgs(args).targets());
}

bool actions::addSelectionToNewProject(const CommandArgs& args) {
    return addToNew(BrowserSelection::ofArgs(args).targets());
}

bool actions::addFileToProject(const CommandArgs& args) {
    return addToExisting(args.project.value_or(""), clickedFile(args));
}

bool actions::addFileToNewProject(const CommandArgs& args) {
    // The item is tested first, so that no name is asked for when the menu was opened on nothing.
    return args.selection.contextItem && addToNew(clickedFile(args));
}

bool actions::removeSelectionFromProject(const CommandArgs& args) {
    std::vector<std::string> slots;
    // Targets that are plain files have no place in a project and are passed over. If that leaves
    // no slot, the user gets a message below.
    for (const SelectionItem& item : BrowserSelection::ofArgs(args).targets())
        if (item.slotId)
            slots.push_back(*item.slotId);
    if (!catalog().getProject(uiState().browser.projects.selectedId))
        showErrorMessage(QObject::tr("No project selected"));
    else if (slots.empty())
        showErrorMessage(QObject::tr("No files selected"));
    else
        return removeFromSelected(slots);
    return false;
}

bool actions::removeFileFromProject(const CommandArgs& args) {
    const auto& clicked = args.selection.contextItem;
    if (!clicked || !clicked->slotId)
        return false;
    // The slot is removed from the project selected in the browser, so there has to be one that
    // the catalog still knows.
    if (catalog().getProject(uiState().browser.projects.selectedId))
        return removeFromSelected({*clicked->slotId});
    showErrorMessage(QObject::tr("Cannot remove file: no project is currently selected"));
    return false;
}
