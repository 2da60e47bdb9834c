/*
 * Runs the browser's commands on files and a catalog on disk and compares files, slots, dialogs
 * and notices afterwards. The session in the base class brings the pictures a.png, b.png and c.png
 * and the project Alps with slots for the first two. picturesArgs() turns places in the listing
 * into arguments, and run() executes a command with them. The answers to dialogs come from
 * accepts, ticks and text, which have to be set before run(). Some arguments are built before
 * files or slots change, so that the commands meet outdated selections.
 */
#include "commands/definitions/BrowserActions.h"
#include "app/CommandKeys.h"
#include "app/Paths.h"
#include "commands/CommandManager.h"
#include "commands/definitions/BrowserSession.h"
#include "engine/EditManager.h"
#include "support/Pictures.h"
#include "support/TestData.h"
#include "support/UIState.h"

using namespace ck::browser;
using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {
/// The catalog refuses every change while it lives, as on a full disk.
class FullDisk {
public:
    // Triggers are stored in the database file, so they stop the catalog's own connection too, not
    // just this one. They fire per affected row: a statement that touches no row still succeeds.
    FullDisk() {
        for (const char* table : {"entries", "projects", "project_entries"})
            for (const char* change : {"INSERT", "UPDATE", "DELETE"})
                m_database.exec(std::string("CREATE TRIGGER refuse_") + change + table + " BEFORE " + change +
                                " ON " + table + " BEGIN SELECT RAISE(ABORT, 'disk full'); END");
    }
    // The triggers would outlast this connection, so each of the nine has to be dropped under the
    // name it was created with, such as refuse_INSERTentries.
    ~FullDisk() {
        for (const char* table : {"entries", "projects", "project_entries"})
            for (const char* change : {"INSERT", "UPDATE", "DELETE"})
                m_database.exec(std::string("DROP TRIGGER refuse_") + change + table);
    }

private:
    SqliteDatabase m_database{catalogDir() + "/catalog.db", SqliteDatabase::Access::ReadWrite};
};

class BrowserActions : public BrowserSession {
public:
    /// For the pictures of these places.
    CommandArgs picturesArgs(const std::vector<std::size_t>& places) {
        // The first place stands for the clicked picture, so there must be at least one. Selecting
        // comes before fromModel(), which then finds the clicked picture within the selection, and
        // the command works on all the places.
        select(places);
        return {.selection = BrowserSelection::fromModel(model.visibleItems[places.front()])};
    }
    /// File and exposure of each slot.
    std::vector<std::pair<std::string, float>> slotsOf(const std::string& project) const {
        std::vector<std::pair<std::string, float>> found;
        for (const ProjectEntryRow& row : catalog.listProjectEntries(project))
            found.emplace_back(row.filename, exposureOf({}, row.project_entry_id));
        return found;
    }
    // Gives an empty id if no project has the name.
    std::string projectNamed(const std::string& name) const {
        for (const ProjectListItem& project : catalog.listProjects())
            if (project.name == name)
                return project.id;
        return {};
    }
};

using Slot = std::pair<std::string, float>;
} // namespace

TEST_F(BrowserActions, ARawFileStaysOneWithTheEditsOfAnother) {
    const std::string raw = file("raw.dng");
    writeFile(raw, dngFile({300, 200}));
    EditSettings edits = editsWithExposure(0.5F);
    edits.source.icc_profile = "a scanner";
    edits.crop.enabled = true;
    edits.crop.rotation = 3;
    const std::string entry = catalog.getOrCreateEntryId(file("a.png"));
    ASSERT_TRUE(catalog.saveEditState(entry, edits));
    const std::string rawEntry = catalog.getOrCreateEntryId(raw);
    // The width of 30 marks this preview as the one from before the paste; finding it again
    // afterwards would mean that it was kept.
    ASSERT_TRUE(catalog.storePreview(rawEntry, cv::Mat(20, 30, CV_8UC3, cv::Scalar(1, 2, 3))));
    // raw.dng was written after the folder was listed. Only the refresh gives it place 3, behind
    // the three png files.
    run(grid::RefreshBrowserImages);

    run(clip::Copy, picturesArgs({0}));
    run(clip::Paste, picturesArgs({3}));
    const auto pasted = catalog.loadEditState(rawEntry);
    ASSERT_TRUE(pasted);
    // Crop and exposure come along with the paste, but what describes the source file doesn't: the
    // copied profile stays behind, and raw_mode is the one for a raw file.
    EXPECT_EQ(pasted->raw_mode, "ov");
    EXPECT_EQ(pasted->source.icc_profile, "");
    EXPECT_EQ(pasted->crop.rotation, 3);
    EXPECT_FLOAT_EQ(pasted->state.vignette_options.exposure.value, 0.5F);
    const auto preview = catalog.loadPreview(rawEntry);
    EXPECT_TRUE(!preview || preview->cols != 30) << "the old development";

    // And back: a plain picture isn't developed.
    run(clip::Copy, picturesArgs({3}));
    run(clip::Paste, picturesArgs({0}));
    // The copied edits carry "ov" and an empty profile, yet the plain picture gets "none" and
    // keeps its own profile.
    EXPECT_EQ(catalog.loadEditState(entry)->raw_mode, "none");
    EXPECT_EQ(catalog.loadEditState(entry)->source.icc_profile, "a scanner");
}

TEST_F(BrowserActions, TheBinAsksOnlyWhenThereIsAReason) {
    const std::string wedding = catalog.createProject("Wedding");
    catalog.addToProject(wedding, {catalog.getOrCreateEntryId(file("a.png"))}, true);
    accepts = false;
    run(grid::MoveToTrash_Contextual, picturesArgs({0}));
    EXPECT_EQ(dialogs.join(u""),
              u"Delete Image|This image is part of the projects:\n\nAlps\nWedding\n\nMove to Bin anyway?|"
              "Also remove images from projects"_s);
    EXPECT_TRUE(std::filesystem::exists(file("a.png")));
    EXPECT_THAT(notices, IsEmpty());

    accepts = true;
    dialogs.clear();
    // c.png is in no project, so it goes to the bin without a question.
    run(grid::MoveToTrash_Contextual, picturesArgs({2}));
    EXPECT_THAT(dialogs, IsEmpty());
    EXPECT_THAT(notices, ElementsAre("Image moved to Bin"));
    // Empty arguments name no clicked picture, so nothing more may go to the bin.
    run(grid::MoveToTrash_Contextual);
    EXPECT_THAT(model.visibleItems, ElementsAre(file("a.png"), file("b.png"))) << "without a menu, no target";
}

TEST_F(BrowserActions, TheBinNamesOnlySomeOfManyProjects) {
    const std::string entry = catalog.getOrCreateEntryId(file("c.png"));
    // Makes twenty projects, Tour 10 to Tour 29. The dialog names them up to Tour 19 and only
    // counts the other 20 - 10 = 10. With two digits throughout, the order by name is also that by
    // number.
    for (int i = 10; i < 30; ++i)
        catalog.addToProject(catalog.createProject("Tour " + std::to_string(i)), {entry}, false);
    accepts = false;
    run(grid::MoveToTrash_Contextual, picturesArgs({2}));
    EXPECT_TRUE(dialogs.join(u"").contains(u"\nTour 18\nTour 19\nand 10 more\n\nMove to Bin anyway?"_s));
}

TEST_F(BrowserActions, OnlySlotsOfMovedFilesLeaveTheirProjects) {
    const CommandArgs all = picturesArgs({0, 1, 2});
    // Removed after the arguments were built, so its move fails while b.png and c.png go: 2 of 3.
    // With the box ticked b.png loses its slot, but a.png keeps its own because its file wasn't
    // moved.
    std::filesystem::remove(file("a.png"));
    ticks = true;
    run(grid::MoveToTrash_Contextual, all);
    EXPECT_EQ(dialogs.join(u""), u"Delete Images|Some of these images are part of the project:\n\nAlps\n\n"
                                 "Move 3 images to Bin anyway?|Also remove images from projects"_s);
    EXPECT_THAT(notices, ElementsAre("2 of 3 images moved to Bin (1 failed)"));
    EXPECT_THAT(slotsOf(alps), ElementsAre(Slot("a.png", 0.2F)));
}

TEST_F(BrowserActions, CopiesOfSlotsHaveTheirOrderAndEdits) {
    const std::string c = catalog.getOrCreateEntryId(file("c.png"));
    const auto added = catalog.addToProject(alps, {c}, false);
    catalog.saveProjectEditState(added[0], editsWithExposure(0.4F));
    run(catalog::DuplicateProject_Contextual, {.project = alps});
    const std::string clone = projectNamed("Alps - cloned");
    EXPECT_THAT(slotsOf(clone), ElementsAre(Slot("a.png", 0.2F), Slot("b.png", 0), Slot("c.png", 0.4F)));
    EXPECT_EQ(uiState().browser.projects.selectedId, "");

    // Later edits of one don't show in the other. One picture leaves meanwhile: the others keep their own.
    showProject(alps);
    const CommandArgs all = picturesArgs({0, 1, 2});
    // The arguments are older than these two changes. a.png must arrive with 0.6, its edits at the
    // time of the command, and c.png with its own 0.4 although b.png before it is gone, so
    // pictures and edits must not be paired by their old places.
    catalog.saveProjectEditState(slots[0], editsWithExposure(0.6F));
    catalog.removeFromProject(alps, {slots[1]});
    const std::string other = catalog.createProject("Other");
    CommandArgs toOther = all;
    toOther.project = other;
    run(catalog::Add_SelectedFiles_To_ContextProject, toOther);
    EXPECT_THAT(slotsOf(other), ElementsAre(Slot("a.png", 0.6F), Slot("c.png", 0.4F)));
    EXPECT_THAT(notices, IsEmpty()) << "one was missing";
    // The clone was made when a.png had 0.2, and the later 0.6 in Alps must not reach it.
    EXPECT_FLOAT_EQ(slotsOf(clone)[0].second, 0.2F);
}

TEST_F(BrowserActions, ASlotGetsAnotherFileAndKeepsItsEdits) {
    writeFile(file("moved.dng"), dngFile({300, 200}));
    showProject(alps);
    text = u"moved.dng"_s;
    chooseFrom(tile(0), u"Relink Image"_s);
    // The slot is listed by its new file name, so it moves behind b.png to place 1. Its exposure
    // stays, while raw_mode becomes the one for a raw file.
    EXPECT_THAT(slotsOf(alps), ElementsAre(Slot("b.png", 0), Slot("moved.dng", 0.2F)));
    EXPECT_EQ(catalog.loadProjectEditState(model.visibleItems[1])->raw_mode, "ov");
}

TEST_F(BrowserActions, TheFirstPicturesShowTheirProject) {
    int publications = 0;
    const auto counting =
        UIStateService::instance().stateSubject.subscribe([&](const UIState&) { ++publications; });
    CommandArgs args = picturesArgs({1, 2});
    args.project = alps;
    // Starts the count after picturesArgs(), whose selecting may publish as well; only what the
    // command causes is meant.
    publications = 0;
    run(catalog::Add_SelectedFiles_To_ContextProject, args);
    EXPECT_EQ(publications, 0);
    EXPECT_EQ(uiState().browser.panels.function, functionPage::folders);

    // Alps already had pictures, so the view stayed with the folders. A project that was empty is
    // opened when it gets its first ones.
    args.project = catalog.createProject("Empty");
    run(catalog::Add_SelectedFiles_To_ContextProject, args);
    EXPECT_EQ(uiState().browser.panels.function, functionPage::projects);
    EXPECT_EQ(uiState().browser.projects.selectedId, args.project);
    EXPECT_EQ(model.visibleItems.size(), 2);
}

TEST_F(BrowserActions, FavouritesAreTheClickedFolders) {
    run(tools::AddDirToFavorites, {.directory = "/clicked"});
    EXPECT_THAT(uiState().browser.directory.favorites, ElementsAre("/clicked"));
    writableUiState().browser.directory.foldersMode = foldersMode::favorites;
    // Without a directory in the arguments neither command may change the list, even in the
    // favourites mode.
    run(tools::AddDirToFavorites);
    run(tools::RemoveDirFromFavorites);
    EXPECT_THAT(uiState().browser.directory.favorites, ElementsAre("/clicked"));
    run(tools::RemoveDirFromFavorites, {.directory = "/clicked"});
    EXPECT_THAT(uiState().browser.directory.favorites, IsEmpty());
}

TEST_F(BrowserActions, WhatCannotBeEditedIsTold) {
    // Empties the record as it reads it, so each check sees only the dialogs since the one before.
    const auto told = [&] { return std::exchange(dialogs, {}).join(u"; ").toStdString(); };
    run(grid::Edit);
    EXPECT_THAT(told(), HasSubstr("No images where selected, nothing to edit"));
    const CommandArgs two = picturesArgs({0, 1});
    const CommandArgs one = picturesArgs({0});
    // Both arguments still name a.png. On its own the missing file is refused with a message;
    // together with b.png, further down, the edit goes ahead with two contexts.
    std::filesystem::remove(file("a.png"));
    run(grid::Edit, one);
    EXPECT_THAT(told(), HasSubstr("The image file does not exist. It can be moved or deleted."));
    run(tools::EditProject, {.project = catalog.createProject("Empty")});
    EXPECT_EQ(told(), "Error|Project is empty");
    // Both slots of Alps are png files, so this hides the whole project, which has to be told
    // differently from an empty one.
    writableUiState().browser.filter.showRaster = false;
    run(tools::EditProject, {.project = alps});
    EXPECT_THAT(told(), HasSubstr("All project items are hidden by the current filters.\nClear filters"));
    EXPECT_TRUE(UIStateService::instance().isBrowserWorkspace());

    run(grid::Edit, two);
    EXPECT_EQ(EditManager::instance().contexts().size(), 2);
}

TEST_F(BrowserActions, MetadataIsThatOfTheImageLookedAt) {
    const auto shown = [&] {
        dialogs.clear();
        run(ck::global::ShowMetadata);
        return dialogs.join(u"; ").toStdString();
    };
    const Command& command = *CommandManager::instance().find(ck::global::ShowMetadata);
    // Two selected pictures leave open which one is meant, so the command is disabled and running
    // it shows nothing.
    select({0, 1});
    EXPECT_FALSE(command.isEnabled());
    EXPECT_EQ(shown(), "");
    showProject(alps);
    select({1});
    EXPECT_TRUE(command.isEnabled());
    EXPECT_THAT(shown(), HasSubstr("Image Metadata|File:|b.png"));

    // With a.png open in the editor, the selection in the browser no longer decides: b.png is
    // selected, but a.png is shown.
    run(grid::Edit, picturesArgs({0}));
    select({1});
    EXPECT_THAT(shown(), HasSubstr("File:|a.png"));
}

TEST_F(BrowserActions, OpenedFilesAreFoundInTheirFolderLater) {
    const std::string elsewhere = testDataDir() / "elsewhere";
    std::filesystem::create_directories(elsewhere);
    for (const char* name : {"x.png", "y.png"})
        std::filesystem::copy_file(file("a.png"), elsewhere + "/" + name);
    showProject(alps);
    // The files lie in two folders. The browser leaves the project for the folder of the first
    // file and selects y.png there; b.png isn't part of that listing.
    actions::openFiles({elsewhere + "/y.png", file("b.png")});
    EXPECT_EQ(EditManager::instance().contexts().size(), 2);
    EXPECT_TRUE(UIStateService::instance().isEditorWorkspace());
    settle();
    EXPECT_THAT(model.visibleItems, ElementsAre(elsewhere + "/x.png", elsewhere + "/y.png"));
    EXPECT_THAT(model.selection, ElementsAre(elsewhere + "/y.png"));
}

TEST_F(BrowserActions, ACatalogThatRefusesToWriteLosesNothingAndIsToldOnce) {
    const auto check = [&](const char* command, const CommandArgs& args) {
        // The state is described before the triggers exist and again while they are in force,
        // since they hinder only writing. Exactly one notice is expected per command, even if it
        // was to change two files.
        const std::string before = describe();
        const FullDisk full;
        run(command, args);
        EXPECT_THAT(notices, ElementsAre(HasSubstr("Not saved"))) << command;
        notices.clear();
        dialogs.clear();
        EXPECT_EQ(describe(), before) << command;
    };
    const CommandArgs files = picturesArgs({0, 1});
    // Carries files and a project at once, so the same arguments can serve the file commands and
    // the project commands below.
    CommandArgs filesToProject = files;
    filesToProject.project = alps;
    for (const char* command :
         {grid::SetRating_3, clip::Paste, grid::ClearEditHistory, catalog::Add_SelectedFiles_To_NewProject,
          catalog::Add_ContextFile_To_NewProject, catalog::Add_SelectedFiles_To_ContextProject,
          catalog::Add_ContextFile_To_ContextProject, catalog::AddProject,
          catalog::DuplicateProject_Contextual, catalog::RenameProject_Contextual,
          catalog::DeleteProject_Contextual})
        check(command, filesToProject);

    // The same check for slots instead of files, as the listing now holds the slots of Alps. The
    // text is the file name given when the relink command asks for one.
    showProject(alps);
    text = u"c.png"_s;
    const CommandArgs listed = picturesArgs({0});
    for (const char* command :
         {clip::Paste, grid::ClearEditHistory_Ctx, catalog::Remove_SelectedFiles_FromProject,
          catalog::Remove_ContextFiles_FromProject, catalog::Relink_ContextFile})
        check(command, listed);
}
