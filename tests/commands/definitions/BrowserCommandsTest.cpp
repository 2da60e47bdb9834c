/*
 * Runs browser and preview commands from the places where a user reaches them, such as keys,
 * buttons and menus, and expects the same outcome from each place. The test builds a table of
 * rows, and check() takes a row through its places: it resets the session, sets the scene, acts,
 * and compares the texts that describe() gives. The first place sets the result that later ones
 * have to match. The commands that were walked are collected in a static set, so the loop over the
 * registered commands has to come after the rows have run.
 */
#include "app/CommandKeys.h"
#include "commands/CommandManager.h"
#include "commands/definitions/BrowserSession.h"
#include "support/UIState.h"
#include "ui/browser/DirTreeView.h"
#include "ui/browser/FavDirListView.h"
#include "ui/browser/ProjectListView.h"

#include <QAbstractButton>
#include <QSignalSpy>
#include <QTest>
#include <set>

using namespace ck::browser;
using namespace Qt::StringLiterals;

namespace {
constexpr auto ctrl = Qt::ControlModifier;
constexpr auto shift = Qt::ShiftModifier;
constexpr auto alt = Qt::AltModifier;

// Holds the types of the table and the helpers that fill it. A place is stored as a function that
// takes the session as its argument, so tiles, folders and buttons are looked up when the place is
// used and not when the table is built. That matters because reset() replaces the folder and the
// project in between.
class BrowserCommands : public BrowserSession {
public:
    /// A place from where the user reaches a command.
    struct Place {
        // Goes into the failure trace next to the command's key, so that it is clear which place
        // differed.
        std::string name;
        std::function<void(BrowserCommands&)> use;
    };
    /// Before the user goes there.
    struct Scene {
        // Indexes into the pictures as they are listed. After a reset, 0 is a.png, 1 is b.png and
        // 2 is c.png, while the project Alps has two entries, 0 and 1.
        std::vector<std::size_t> selected = {0};
        bool inProject = false;
        // Runs after the selection is made and before the state is recorded, so its effects belong
        // to the starting point. An empty function means that there is nothing more to prepare.
        std::function<void(BrowserCommands&)> prepare = {};
    };
    // One command with its places in one scene. A command may have several rows, as its menu text
    // and its result can depend on how many pictures are selected.
    struct Row {
        const char* command;
        std::vector<Place> places;
        Scene scene = {};
        // Set for commands that run but leave the text of describe() as it was. Without it, an
        // unchanged text is a failure.
        bool changesNothing = false;
    };

    void check(const Row& row) {
        walked.insert(row.command);
        // Listens to this one command, so a place that reaches a similar outcome through another
        // command still fails.
        QSignalSpy runs(CommandManager::instance().find(row.command), &Command::act);
        std::string expected;
        for (const Place& place : row.places) {
            SCOPED_TRACE(std::string(row.command) + " from " + place.name);
            // A fresh start for each place, since the one before may have changed files, catalog
            // and UI state.
            reset();
            if (row.scene.inProject)
                showProject(alps);
            // Has to follow showProject(), because the indexes refer to the pictures that are
            // listed at this moment.
            select(row.scene.selected);
            if (row.scene.prepare)
                row.scene.prepare(*this);
            const std::string before = describe();
            // Forgets runs that the scene itself may have caused, so that the single run expected
            // below comes from the place.
            runs.clear();
            place.use(*this);
            // A place may return before the model has caught up: button(), for one, merely clicks.
            // Reading the outcome without this wait could catch a half-finished state.
            settle();
            EXPECT_EQ(runs.size(), 1);
            const std::string after = describe();
            // An empty text marks the first place, as describe() writes its labels in any case. Of
            // three places, the first is held against the state before it, and the other two
            // against the first.
            if (expected.empty()) {
                expected = after;
                EXPECT_EQ(after == before, row.changesNothing) << after;
            } else
                EXPECT_EQ(after, expected);
        }
    }

    static Place key(int code, Qt::KeyboardModifiers modifiers = {}) {
        return {"the keyboard", [=](BrowserCommands& user) { user.press(code, modifiers); }};
    }
    // Compares the start of the tooltip, so more text may follow the given words. Hidden and
    // disabled buttons are passed over and the first match is clicked. FAIL() is reached when
    // there is none.
    static Place button(const char* tip) {
        return {"a button", [=](BrowserCommands& user) {
                    for (auto* candidate : user.window.findChildren<QAbstractButton*>())
                        if (candidate->isVisible() && candidate->isEnabled() &&
                            candidate->toolTip().startsWith(QString::fromUtf8(tip)))
                            return candidate->click();
                    FAIL() << "no button " << tip;
                }};
    }
    static Place menuBar(const QString& menu, const QString& entry) {
        return {"the menu bar", [=](BrowserCommands& user) { user.chooseFromMenuBar(menu, entry); }};
    }
    // Opens the menu on the first selected picture, so the scene has to select at least one. The
    // entry has to fit the selection as well: "Edit" for one picture is "Edit 2 Images" for two.
    static Place tileMenu(const QString& entry) {
        return {"a picture's menu", [=](BrowserCommands& user) {
                    user.chooseFrom(user.grid.findItem(user.model.selection.front()), entry);
                }};
    }
    static Place folderMenu(const QString& entry) {
        return {"a folder's menu", [=](BrowserCommands& user) {
                    // The tree may list a new folder late, so its item is awaited for up to a
                    // minute before the menu is opened on it.
                    auto* const tree = user.window.findChild<DirTreeView*>();
                    ASSERT_TRUE(QTest::qWaitFor([&] { return tree->findItem(user.folder); }, 60'000));
                    user.chooseFrom(tree->findItem(user.folder), entry);
                }};
    }
    // Needs useFavorites() in the scene, since the session's folder has to be among the favourites
    // for its item to be found.
    static Place favoriteMenu(const QString& entry) {
        return {"a favourite's menu", [=](BrowserCommands& user) {
                    user.chooseFrom(user.window.findChild<FavDirListView*>()->findItem(user.folder), entry);
                }};
    }
    // Acts on Alps. Its id is read when the place is used, because reset() creates the project
    // anew.
    static Place projectMenu(const QString& entry) {
        return {"a project's menu", [=](BrowserCommands& user) {
                    user.chooseFrom(user.window.findChild<ProjectListView*>()->findItem(user.alps), entry);
                }};
    }
    // Space opens the preview, and the arrow key then goes to that dialog. The callback is set
    // before Space is pressed, because the dialog may hold press() until it is closed.
    static Place preview(int code) {
        return {"the preview", [=](BrowserCommands& user) {
                    user.inDialog = [=](QWidget& shown) {
                        // A key sent while the wait cursor still shows could come too early, so
                        // the callback holds it back until the cursor changes.
                        EXPECT_TRUE(QTest::qWaitFor([&] { return shown.cursor().shape() != Qt::WaitCursor; },
                                                    60'000));
                        QTest::keyClick(&shown, static_cast<Qt::Key>(code));
                        // Gives the effects of the key a chance to run before the preview closes.
                        QTest::qWait(1);
                        shown.close();
                    };
                    user.press(Qt::Key_Space);
                }};
    }
    /// As other parts of the program do, with the clicked picture.
    static Place code(const char* command) {
        return {"the program", [=](BrowserCommands& user) {
                    CommandArgs args;
                    // The picture is passed as an argument, as there is no menu here from which
                    // the command could learn what was clicked.
                    args.selection = BrowserSelection::fromModel(user.model.selection.front());
                    user.run(command, args);
                }};
    }

    // Keys of the commands that check() has taken up, whether or not their rows passed. The end of
    // the test compares them with the registered commands.
    static inline std::set<std::string> walked;
};

using B = BrowserCommands;

// Makes the session's folder the one favourite and lists the favourites in the panel. The last
// character of file("") is cut off because a path that ends in a separator has no file name:
// "photos 3/" would give an empty name in describe(), "photos 3" gives its own.
void useFavorites(BrowserCommands& user) {
    UIStateService::instance().change([&](UIState& ui) {
        ui.browser.directory.favorites = {user.file("").substr(0, user.file("").size() - 1)};
        ui.browser.directory.foldersMode = foldersMode::favorites;
    });
}

// The same key shows and hides this panel, so it has to be pressed while another one is open, as
// is the case after reset().
void showProjectsPanel(BrowserCommands& user) {
    user.press(Qt::Key_W);
}

// Lets answer() reject the dialogs of the scene. Their texts are still recorded and compared, and
// the next reset() turns accepting on again.
void cancelDialogs(BrowserCommands& user) {
    user.accepts = false;
}

// Puts a file on disk without a word to the browser, so that a refresh has something to find.
// copy_file() fails if the target exists, which the new folder from reset() rules out.
void addPicture(BrowserCommands& user) {
    std::filesystem::copy_file(user.file("a.png"), user.file("d.png"));
}
} // namespace

TEST_F(BrowserCommands, RunFromEveryPlaceWithTheSameResult) {
    const B::Scene two{.selected = {0, 1}};
    // Keeps the default selection, so the first entry of Alps is selected.
    const B::Scene slot{.inProject = true};
    const B::Scene twoSlots{.selected = {0, 1}, .inProject = true};
    const B::Scene projects{.prepare = showProjectsPanel};
    const B::Scene newFile{.prepare = addPicture};
    // Builds the caption of a rating's menu entry: stars(3) is a string of three stars.
    const auto stars = [](int count) { return QString(count, QChar(0x2605)); };

    // Scenes are chosen so that the command has something to change: the status bar is hidden
    // before it is shown, and the grid is made square before it becomes proportional. A row with a
    // single place has no second outcome to compare, but still has to run once and change the
    // state, or leave it alone if marked so.
    std::vector<B::Row> rows{
        {view::FunctionPanel, {B::button("Show/Hide Left Panel")}},
        {grid::SelectAll,
         {B::key(Qt::Key_A, ctrl), B::menuBar(u"Edit"_s, u"Select All"_s), B::tileMenu(u"Select All"_s)}},
        {grid::SelectAll, {B::key(Qt::Key_A, ctrl), B::tileMenu(u"Select All"_s)}, two},
        {grid::InvertSelection,
         {B::menuBar(u"Edit"_s, u"Invert Selection"_s), B::tileMenu(u"Invert Selection"_s)}},
        {grid::InvertSelection,
         {B::menuBar(u"Edit"_s, u"Invert Selection"_s), B::tileMenu(u"Invert Selection"_s)},
         two},
        {grid::RefreshBrowserImages,
         {B::key(Qt::Key_R, ctrl), B::menuBar(u"View"_s, u"Refresh"_s), B::tileMenu(u"Refresh"_s),
          B::folderMenu(u"Refresh"_s)},
         newFile},
        {catalog::AddProject, {B::button("Add Project")}, projects},
        {catalog::DeleteProject_Selected, {B::button("Delete Project")}, slot},
        {catalog::DeleteProject_Contextual, {B::projectMenu(u"Delete"_s)}, projects},
        {catalog::DuplicateProject_Contextual, {B::projectMenu(u"Clone"_s)}, projects},
        {tools::AddDirToFavorites,
         {B::folderMenu(u"Add to Favorites"_s), B::button("Add/Remove selected folder to Favorites")}},
        {tools::RemoveDirFromFavorites,
         {B::favoriteMenu(u"Remove from Favorites"_s), B::button("Add/Remove selected folder to Favorites")},
         {.prepare = useFavorites}},
        {tools::EditProject,
         {B::projectMenu(u"Edit Project"_s),
          {"a double click",
           [](BrowserCommands& user) {
               QTest::mouseDClick(user.window.findChild<ProjectListView*>()->findItem(user.alps),
                                  Qt::LeftButton);
           }}},
         slot},
        {tools::SwitchShowHiddenFolders, {B::folderMenu(u"Show Hidden Folders"_s)}},
        {catalog::RenameProject_Contextual,
         {B::projectMenu(u"Rename"_s)},
         {.prepare =
              [](BrowserCommands& user) {
                  showProjectsPanel(user);
                  // answer() types this into the dialog's line edit. It belongs in the preparation
                  // because reset() clears the text before each place.
                  user.text = u"Mountains"_s;
              }}},
        {catalog::Add_SelectedFiles_To_ContextProject, {B::tileMenu(u"Add 2 Images to Project/Alps"_s)}, two},
        {catalog::Add_SelectedFiles_To_NewProject, {B::tileMenu(u"Add 2 Images to New Project"_s)}, two},
        {catalog::Add_ContextFile_To_ContextProject, {B::tileMenu(u"Add to Project/Alps"_s)}},
        {catalog::Add_ContextFile_To_NewProject, {B::tileMenu(u"Add to New Project"_s)}},
        {catalog::Remove_SelectedFiles_FromProject,
         {B::tileMenu(u"Remove 2 Images from Project"_s)},
         twoSlots},
        {catalog::Remove_ContextFiles_FromProject, {B::tileMenu(u"Remove from Project"_s)}, slot},
        {catalog::Relink_ContextFile,
         {B::code(catalog::Relink_ContextFile)},
         {.inProject = true, .prepare = [](BrowserCommands& user) { user.text = u"c.png"_s; }}},
        {grid::ShowEditHistory, {B::button("Show/Hide Edits")}},
        {grid::ClearEditHistory, {B::tileMenu(u"Clear Edits for 2 Images"_s)}, two},
        {grid::ClearEditHistory_Ctx, {B::tileMenu(u"Clear Edits"_s)}},
        {grid::Edit,
         {B::tileMenu(u"Edit 2 Images"_s),
          B::key(Qt::Key_Return),
          {"a double click",
           [](BrowserCommands& user) { Q_EMIT user.tile(0)->itemDoubleClicked(user.tile(0)); }}},
         two},
        {grid::Edit_Contextual, {B::tileMenu(u"Edit"_s)}},
        {grid::Variants_Contextual, {B::tileMenu(u"Variants"_s)}},
        {grid::SetSquareGrid, {B::menuBar(u"View"_s, u"Square Grid"_s)}},
        {grid::SetProportionalGrid,
         {B::menuBar(u"View"_s, u"Proportional Grid"_s)},
         {.prepare = [](BrowserCommands& user) { user.run(grid::SetSquareGrid); }}},
        {grid::ShowDescription, {B::menuBar(u"View"_s, u"Show Thumbnail Info"_s)}},
        {grid::MoveToTrash_Contextual, {B::tileMenu(u"Move to Bin"_s)}},
        {grid::MoveToTrash_Contextual, {B::tileMenu(u"Move 2 Images to Bin"_s)}, two},
        {clip::Copy, {B::key(Qt::Key_C, ctrl | shift)}},
        {clip::Copy, {B::key(Qt::Key_C, ctrl | shift)}, slot},
        {clip::Copy_Contextual, {B::tileMenu(u"Copy Edits"_s)}, slot},
        {clip::Paste, {B::key(Qt::Key_V, ctrl | shift), B::tileMenu(u"Paste Edits to 2 Images"_s)}, two},
        {clip::Paste, {B::key(Qt::Key_V, ctrl | shift), B::tileMenu(u"Paste Edits to 2 Images"_s)}, twoSlots},
        {clip::Paste_Contextual, {B::tileMenu(u"Paste Edits"_s)}},
        {grid::PreviewImage, {B::key(Qt::Key_Space)}},
        {view::ShowFoldersPanel, {B::key(Qt::Key_Q), B::button("Show Folders panel")}, projects},
        {view::HideFoldersPanel, {B::key(Qt::Key_Q)}},
        {view::ShowProjectsPanel, {B::key(Qt::Key_W), B::button("Show Projects Panel")}},
        {view::HideProjectsPanel, {B::key(Qt::Key_W)}, projects},
        {view::SwitchMaximizeClient, {B::key(Qt::Key_F)}},
        {view::ShowStatusBar,
         {B::menuBar(u"View"_s, u"Show Status Bar"_s)},
         {.prepare = [](BrowserCommands& user) { user.run(view::HideStatusBar); }}},
        {view::HideStatusBar, {B::menuBar(u"View"_s, u"Hide Status Bar"_s)}},
        {view::SwitchStatusBar, {B::code(view::SwitchStatusBar)}},
        {grid::ArrowLeft, {B::key(Qt::Key_Left)}, {.selected = {1}}},
        {grid::ArrowRight, {B::key(Qt::Key_Right)}},
        {grid::ArrowUp, {B::key(Qt::Key_Up)}, {.selected = {1}}},
        {grid::ArrowDown, {B::key(Qt::Key_Down)}},
        {grid::Key_ArrowLeftCmd, {B::key(Qt::Key_Left, ctrl)}, {}, true},
        {grid::Key_ArrowRightCmd, {B::key(Qt::Key_Right, ctrl)}, {}, true},
        {grid::Key_ArrowUpCmd, {B::key(Qt::Key_Up, ctrl)}, {}, true},
        {grid::Key_ArrowDownCmd, {B::key(Qt::Key_Down, ctrl)}, {}, true},
        {grid::Key_Return, {B::key(Qt::Key_Return)}},
        {BatchExport_BrowserSelection_OrContext,
         {B::tileMenu(u"Export"_s), B::button("Export")},
         {.prepare = cancelDialogs}},
        {BatchExport_BrowserSelection_OrContext,
         {B::tileMenu(u"Export 2 Images"_s), B::button("Export")},
         {.selected = {0, 1}, .prepare = cancelDialogs}},
        {BatchExport::Tree_Directory, {B::folderMenu(u"Export"_s)}, {.prepare = cancelDialogs}},
        {BatchExport::Tree_Directory,
         {B::favoriteMenu(u"Export"_s)},
         {.prepare =
              [](BrowserCommands& user) {
                  // Both steps are needed here: the folder has to be a favourite for its menu to
                  // exist, and the dialog that the export opens is to be rejected.
                  cancelDialogs(user);
                  useFavorites(user);
              }}},
        {BatchExport::Project_Contextual,
         {B::projectMenu(u"Export"_s)},
         {.prepare =
              [](BrowserCommands& user) {
                  cancelDialogs(user);
                  showProjectsPanel(user);
              }}},
    };
    // Adds three rows for each rating from 0 to 5, so 18 in all: one picture, two pictures and the
    // filter.
    for (int rating = 0; rating <= 5; ++rating) {
        const QString entry = rating == 0 ? u"Reset Rating"_s : stars(rating);
        // The arrays of command keys are indexed by the rating itself, with the reset at 0.
        const auto at = static_cast<std::size_t>(rating);
        // Qt numbers the digit keys in sequence, so rating 4 gives Qt::Key_4.
        const int digit = Qt::Key_0 + rating;
        // Another rating before, so that it shows.
        const char* const other = rating == 3 ? grid::SetRating_1 : grid::SetRating_3;
        // Rating 3 starts from 1 and the others start from 3, so the old and the new rating always
        // differ. The pointer is captured by value, because the rows run after this loop has
        // ended.
        const auto rate = [other](BrowserCommands& user) { user.run(other); };
        rows.push_back({grid::SetRating[at],
                        {B::key(digit, ctrl), B::tileMenu(u"Set Rating/"_s + entry)},
                        {.prepare = rate}});
        rows.push_back({grid::SetRating[at],
                        {B::key(digit, ctrl), B::tileMenu(u"Set Rating for 2 Images/"_s + entry)},
                        {.selected = {0, 1}, .prepare = rate}});
        // No earlier rating is needed, as describe() prints the filter's flags themselves.
        rows.push_back({grid::FilterRating[at], {B::key(digit, ctrl | alt)}});
    }
    // Starts at the second of three pictures, so that there is a neighbour on either side. An
    // arrow that moved nowhere would leave the state unchanged and fail the row.
    for (const auto& [command, key] : {std::pair{ck::fs_preview::ArrowLeft, Qt::Key_Left},
                                       {ck::fs_preview::ArrowUp, Qt::Key_Up},
                                       {ck::fs_preview::ArrowRight, Qt::Key_Right},
                                       {ck::fs_preview::ArrowDown, Qt::Key_Down}})
        rows.push_back({command, {B::preview(key)}, {.selected = {1}}});
    for (const B::Row& row : rows)
        check(row);

    // Finds commands that have no row. A registered key with one of the two prefixes that is not
    // in the set fails here under its own name, so a new command of this kind needs a row above.
    // Keys with other prefixes are not demanded.
    for (const auto& [key, command] : CommandManager::instance().commands())
        EXPECT_TRUE(walked.contains(key) ||
                    !(key.starts_with("ck.browser.") || key.starts_with("ck.fs_preview.")))
            << key;
}
