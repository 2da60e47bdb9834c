/*
 * Opens images in the editor, points project slots to other files and moves files to the bin. The
 * ways into the editor gather paths, with slot ids where there are any, and end in openEditor.
 * Moving to the bin first finds the projects that hold the files, then asks, moves, and takes out
 * of the projects those files that really moved. Relinking and binning both finish with
 * showFilesAnew, also after a partial failure, so that the browser shows what the catalog and the
 * disk now hold.
 */
#include "app/GuiWait.h"
#include "app/RecycleBin.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/definitions/BrowserActions.h"
#include "engine/EditManager.h"
#include "engine/EditTransfer.h"
#include "imageio/ImageInfoCache.h"
#include "imageio/ImageKinds.h"
#include "ui/browser/ConfirmTrashDialog.h"

#include <QFileDialog>
#include <map>
#include <ranges>

namespace {
// The workspace is switched before the edit is initiated. Plain files come with an empty project
// and no slots; slots have to belong to the project passed with them.
void openEditor(const std::vector<std::string>& files, const std::string& project,
                const std::vector<std::string>& slots) {
    UIStateService::instance().switchToEditor();
    EditManager::instance().initiateEdit(files, project, slots);
}

// Builds the filter syntax of QFileDialog, patterns in parentheses with spaces between them: the
// extensions jpg and png would give "Images (*.jpg *.png)".
QString imageFilter() {
    QStringList patterns;
    for (const auto* extensions : {&rasterExtensions(), &rawExtensions()})
        for (const std::string& extension : *extensions)
            patterns << QStringLiteral("*.%1").arg(QString::fromStdString(extension));
    return QObject::tr("Images (%1)").arg(patterns.join(u' '));
}

/// Gives the slot's edits to a new slot of the other file, as far as they fit it.
bool copyEdits(const ProjectEntryRow& from, const std::string& slot, const std::string& file) {
    Catalog& catalog = catalogInstance();
    // A slot without saved edits has nothing to hand over, which is a success and not a reason to
    // undo the replacement.
    if (catalog.savedEditsId(from.path, from.project_entry_id).empty())
        return true;
    const auto edits = catalog.loadProjectEditState(from.project_entry_id);
    // Edits are known to be saved here, so failing to load them is an error; going on would lose
    // them with the old slot.
    if (!edits)
        return false;
    // Between two RAW files, or two that are not RAW, the edits are taken unchanged. Between the
    // kinds they are fitted by editsFor, starting from what the new file opens with.
    const bool alike = isRawFile(from.path) == isRawFile(file);
    return catalog.saveProjectEditState(
        slot, alike ? *edits : editsFor(file, EditManager::editsToOpen(file, {}), *edits));
}

bool replaceSlot(const std::string& project, const ProjectEntryRow& old, const std::string& file) {
    Catalog& catalog = catalogInstance();
    const std::string entry = catalog.getOrCreateEntryId(file);
    // The new slot is added before the old one is removed, so a failure up to the removal leaves
    // the old slot and its edits in the project.
    const auto added = catalog.addToProject(project, {entry}, false);
    if (added.empty())
        return false;
    if (copyEdits(old, added.front(), file) && catalog.removeFromProject(project, {old.project_entry_id}))
        return true;
    // Either the edits were not copied or the old slot was not removed. The new slot is taken out
    // again so that the project does not list both.
    catalog.removeFromProject(project, added);
    return false;
}

/// The places that files have in a project.
struct Membership {
    std::string project;
    std::string name;
    std::size_t firstFile; ///< of the files asked for
    // A multimap, because a project can hold several slots of the same file.
    std::multimap<std::string, std::string> slotsByFile;
};

std::vector<Membership> findMemberships(const std::vector<std::string>& files) {
    // Maps each path to its position in files; emplace keeps the first position if a path occurs
    // twice.
    std::map<std::string, std::size_t> indices;
    for (std::size_t i = 0; i < files.size(); ++i)
        indices.emplace(files[i], i);
    std::vector<Membership> memberships;
    for (const ProjectListItem& project : catalogInstance().listProjects()) {
        // files.size() lies past the last position and serves as the start for the minimum. With
        // three files, a project that lists the third and then the second goes from 3 to 2 to 1.
        Membership membership{project.id, project.name, files.size(), {}};
        for (const ProjectEntryRow& row : catalogInstance().listProjectEntries(project.id))
            if (const auto file = indices.find(row.path); file != indices.end()) {
                membership.firstFile = std::min(membership.firstFile, file->second);
                membership.slotsByFile.emplace(row.path, row.project_entry_id);
            }
        if (!membership.slotsByFile.empty())
            memberships.push_back(std::move(membership));
    }
    // Orders the projects by the first of the given files they contain. The stable sort leaves
    // projects with the same first file in the order of listProjects.
    std::ranges::stable_sort(memberships, {}, &Membership::firstFile);
    return memberships;
}

QString binQuestion(std::size_t count, const std::vector<Membership>& memberships) {
    QString text;
    if (!memberships.empty()) {
        text = (count == 1 ? QObject::tr("This image is part of the %1:\n\n")
                           : QObject::tr("Some of these images are part of the %1:\n\n"))
                   .arg(memberships.size() == 1 ? QObject::tr("project") : QObject::tr("projects"));
        // Keeps the dialog from growing with the number of projects: for 12 of them it shows ten
        // names and "and 2 more".
        constexpr std::size_t mostNames = 10;
        for (const Membership& membership : memberships | std::views::take(mostNames))
            text += QString::fromStdString(membership.name) + u'\n';
        if (memberships.size() > mostNames)
            text += QObject::tr("and %1 more").arg(memberships.size() - mostNames) + u'\n';
        text += u'\n';
    }
    if (count == 1)
        return text + QObject::tr("Move to Bin anyway?");
    // The arg() applies to the parenthesised sentence alone, not to text. A project name that
    // contains "%1" is therefore left as it is.
    return text + (memberships.empty() ? QObject::tr("Move %1 images to Bin?")
                                       : QObject::tr("Move %1 images to Bin anyway?"))
                      .arg(count);
}

QString binResult(std::size_t count, std::size_t moved) {
    // The numbers are turned into strings because the form of arg() with several arguments takes
    // strings. For count 5 and moved 3 the text reads "3 of 5 images moved to Bin (2 failed)".
    const auto number = [](std::size_t value) { return QString::number(value); };
    if (moved == count)
        return count == 1 ? QObject::tr("Image moved to Bin")
                          : QObject::tr("%1 images moved to Bin").arg(count);
    if (moved > 0)
        return QObject::tr("%1 of %2 images moved to Bin (%3 failed)")
            .arg(number(moved), number(count), number(count - moved));
    return count == 1 ? QObject::tr("Could not move the image to Bin")
                      : QObject::tr("Could not move %1 images to Bin").arg(count);
}

/// Those that were moved.
std::vector<std::string> moveFilesToBin(const std::vector<std::string>& files) {
    std::vector<std::string> moved;
    // The predicate does the work: copy_if calls moveToRecycleBin once for each file and keeps the
    // paths for which it returned true.
    keepGuiAlive([&] { std::ranges::copy_if(files, std::back_inserter(moved), moveToRecycleBin); });
    return moved;
}

bool removeFromProjects(const std::vector<std::string>& files, const std::vector<Membership>& memberships) {
    // A failure in one project does not stop the removal from the others; it shows in the result.
    bool removed = true;
    for (const Membership& membership : memberships) {
        std::vector<std::string> slots;
        for (const std::string& file : files) {
            // Gives every slot of the file in this project, and an empty range if the project does
            // not have the file.
            const auto [first, last] = membership.slotsByFile.equal_range(file);
            for (auto slot = first; slot != last; ++slot)
                slots.push_back(slot->second);
        }
        removed &= catalogInstance().removeFromProject(membership.project, slots);
    }
    return removed;
}

void showFilesAnew() {
    // The listing is refreshed before the state is published, so that whoever reacts to the new
    // state finds the new listing.
    browserFoldersModel().refreshListing();
    UIStateService::instance().publish();
}
} // namespace

bool actions::editSelection(const CommandArgs& args) {
    std::vector<std::string> files, slots;
    for (const SelectionItem& item : BrowserSelection::ofArgs(args).targets())
        if (!item.path.empty()) {
            files.push_back(item.path);
            if (item.slotId)
                slots.push_back(*item.slotId);
        }
    if (files.empty()) {
        showMessage(QObject::tr("No images where selected, nothing to edit"));
        return false;
    }
    // Checked for a single image, where a message can name the reason. With several, the missing
    // ones are passed on to the editor with the rest.
    if (files.size() == 1 && !fileExists(files.front())) {
        showMessage(QObject::tr("The image file does not exist. It can be moved or deleted."));
        return false;
    }
    // The selected project counts just when some target is a slot; plain files open without a
    // project.
    openEditor(files, slots.empty() ? std::string() : uiState().browser.projects.selectedId, slots);
    return true;
}

bool actions::showVariants(const CommandArgs& args) {
    const auto& image = args.selection.contextItem;
    if (!image)
        return false;
    // Set before the switch, so that the variants workspace finds the image when it appears.
    browserFoldersModel().variantsImagePath = image->path;
    UIStateService::instance().switchToVariants();
    return true;
}

void actions::openFiles(const std::vector<std::string>& files) {
    if (files.empty() || !UIStateService::instance().isBrowserWorkspace())
        return;
    // The browser can show one folder at a time, and the first file decides which.
    const std::string folder = parentDirOf(files.front());
    UIStateService::instance().store([&](UIState& ui) {
        ui.browser.panels.function = functionPage::folders;
        ui.browser.directory.current = folder;
    });
    std::vector<std::string> selected;
    // Files from other folders are left out of the selection, as the listing does not contain
    // them, but they are still opened. Given a/1, a/2 and b/3, the first two are selected and all
    // three go to the editor.
    std::ranges::copy_if(files, std::back_inserter(selected),
                         [&](const std::string& file) { return parentDirOf(file) == folder; });
    browserFoldersModel().setSelection(std::move(selected));
    openEditor(files, {}, {});
}

bool actions::editProject(const std::string& project) {
    std::vector<std::string> files, slots;
    // Takes the rows that pass the current filters. Paths and slot ids are added in pairs, so both
    // vectors have the same length and order.
    for (const ProjectEntryRow& row : browserFoldersModel().filteredProjectRows(project)) {
        files.push_back(row.path);
        slots.push_back(row.project_entry_id);
    }
    if (!files.empty()) {
        openEditor(files, project, slots);
        return true;
    }
    // The count ignores the filters and so tells an empty project from one whose images are all
    // hidden.
    showErrorMessage(catalogInstance().countProjectEntries(project) == 0
                         ? QObject::tr("Project is empty")
                         : QObject::tr("All project items are hidden by the current filters.\nClear filters "
                                       "in the Files / Projects panel to open them."));
    return false;
}

void actions::revealInBrowser(const std::string& file) {
    const std::string folder = parentDirOf(file);
    if (folder.empty())
        return;
    UIStateService::instance().store([&](UIState& ui) {
        // lastFunction is set as well, so that a later return to the last panel leads to the
        // folders and not to the one shown before.
        ui.browser.panels.function = ui.browser.panels.lastFunction = functionPage::folders;
        ui.browser.directory.current = folder;
    });
    browserFoldersModel().setSelection({file});
}

bool actions::relinkProjectImage(const CommandArgs& args) {
    // Copied, not referenced: the file dialog below runs an event loop, during which the selected
    // project may change.
    const std::string project = uiState().browser.projects.selectedId;
    const auto& clicked = args.selection.contextItem;
    const auto present =
        clicked && clicked->slotId ? catalogInstance().getProjectEntry(*clicked->slotId) : std::nullopt;
    if (!browserFoldersModel().listsProject() || !present || !catalogInstance().getProject(project))
        return false;
    const std::string chosen =
        QFileDialog::getOpenFileName(UIStateService::instance().mainWindow(), QObject::tr("Select Image"),
                                     QString::fromStdString(parentDirOf(present->path)), imageFilter())
            .toStdString();
    // A cancelled dialog gives an empty string. Choosing the same file again would only exchange
    // the slot for an equal one.
    if (chosen.empty() || chosen == present->path)
        return false;
    const bool replaced = replaceSlot(project, *present, chosen);
    thumbnailCache().erase(present->path);
    showFilesAnew();
    return replaced;
}

bool actions::moveToBin(const CommandArgs& args) {
    std::vector<std::string> files;
    // Two slots of one file make two targets but a single file to move. Without the check it would
    // be moved twice, and the second attempt would count as a failure.
    for (const SelectionItem& item : args.selection.targets())
        if (!item.path.empty() && std::ranges::find(files, item.path) == files.end())
            files.push_back(item.path);
    if (files.empty())
        return false;

    // Found before anything is moved, since the question has to name the projects and the removal
    // afterwards needs the slot ids.
    const std::vector<Membership> memberships = findMemberships(files);
    bool leaveProjects = false;
    // A single image that is in no project goes to the bin without a question.
    if (files.size() > 1 || !memberships.empty()) {
        ConfirmTrashDialog question(binQuestion(files.size(), memberships), !memberships.empty());
        question.setWindowTitle(files.size() == 1 ? QObject::tr("Delete Image")
                                                  : QObject::tr("Delete Images"));
        question.exec();
        if (!question.accepted)
            return false;
        leaveProjects = question.removeFromProjects;
    }

    const std::vector<std::string> moved = moveFilesToBin(files);
    // Uses the files that were moved, not those asked for: an image that could not be moved keeps
    // its slots. The result is true when the user chose to leave the projects alone.
    const bool removed = !leaveProjects || removeFromProjects(moved, memberships);
    UIStateService::instance().showNotification(binResult(files.size(), moved.size()).toStdString());
    showFilesAnew();
    return removed && moved.size() == files.size();
}
