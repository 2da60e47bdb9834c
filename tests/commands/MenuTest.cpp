/*
 * Builds menus from tables of entries and checks what they show and what a chosen entry runs. An
 * entry takes its title and state from its command unless it sets its own, and hands its args to
 * the command when chosen. The fixture registers one such command, run, which its predicate
 * disables and which keeps the args it receives. Catalog, UI state and menuHost() are shared
 * across tests, so leftover projects and a host function set here have to be cleared away.
 */
#include "app/CommandKeys.h"
#include "catalog/Catalog.h"
#include "commands/CommandManager.h"
#include "commands/MenuDefinitions.h"
#include "support/UIState.h"
#include "support/UserActions.h"

#include <QMainWindow>
#include <QMenuBar>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {
struct MenuTest : testing::Test {
    CommandManager& manager = CommandManager::instance();
    QMainWindow window;
    std::vector<CommandArgs> runs;

    void SetUp() override {
        manager.add({{.key = "run",
                      .title = u"Run"_s,
                      .enabledPredicate = [] { return false; },
                      .action = [this](const CommandArgs& args) { runs.push_back(args); }}});
        showActive(window);
    }
};

/// Registers commands without an action, since the menus leave out those that don't exist.
void addTitledCommands(std::initializer_list<const char*> keys) {
    std::vector<CommandDefinition> definitions;
    // The title is the key itself, so a test can look for an entry by its key.
    for (const char* key : keys)
        definitions.push_back({.key = key, .title = QString::fromLatin1(key)});
    CommandManager::instance().add(std::move(definitions));
}
} // namespace

TEST_F(MenuTest, EntriesShowWhatTheirTableSays) {
    int clicks = 0;
    // Five of the eight entries remain: the invisible one, the unknown command and the submenu
    // with nothing but an unknown command drop out, while the empty entry becomes a separator.
    const Menu menu({{.command = "run"},
                     {.command = "run", .title = u"Own"_s, .enabled = true, .checked = true},
                     {.command = "run", .visible = false},
                     {.command = "ck.nothing"},
                     {},
                     {.submenu = {{.command = "run"}}, .title = u"More"_s},
                     {.submenu = {{.command = "ck.nothing"}}, .title = u"Nothing below"_s},
                     {.action = [&] { ++clicks; }, .title = u"Action"_s}},
                    &window);
    EXPECT_EQ(entriesOf(menu), QStringList({u"Run"_s, u"Own"_s, u""_s, u"More"_s, u"Action"_s}));
    const QList<QAction*> lines = menu.actions();
    EXPECT_FALSE(lines[0]->isEnabled() || lines[0]->isCheckable());
    EXPECT_TRUE(lines[1]->isEnabled() && lines[1]->isChecked());
    EXPECT_TRUE(lines[2]->isSeparator());
    lines[4]->trigger();
    EXPECT_EQ(clicks, 1);
    // The entry's own enabled = true holds only until the commands are refreshed; then the
    // predicate's false wins.
    manager.refresh();
    EXPECT_FALSE(lines[1]->isEnabled()) << "the command knows better by now";
}

TEST_F(MenuTest, ALateEntryOfAContextMenuRunsThoughItsRowIsGone) {
    auto* const row = new QWidget(&window);
    row->resize(50, 20);
    row->show();
    whenOpened([&](QWidget& menu) {
        EXPECT_TRUE(row->findChild<QWidget*>(u"ContextTargetFrame"_s)->isVisible());
        // The row dies while its menu is open and takes the frame, its child, with it. The entry
        // and its args must not depend on either.
        delete row;
        choose(menu, u"Run"_s);
    });
    popupContextMenu(row, window.mapToGlobal(QPoint(5, 5)),
                     {{.command = "run", .args = {.preset = "p"}, .enabled = true}}, {row});
    QCoreApplication::processEvents();
    ASSERT_EQ(runs.size(), 1);
    EXPECT_EQ(runs[0].preset, "p");
    EXPECT_EQ(window.findChild<QMenu*>(), nullptr);
}

TEST_F(MenuTest, TheMenuBarShowsThePresentState) {
    addToMenuBar(window.menuBar(), u"View"_s, menu_defs::mainViewMenu);
    // Opens the View menu, reads the mark and then chooses the entry, which flips the setting, so
    // the result is the mark from before the click. Waiting until the popup is closed keeps the
    // next call from meeting the old one.
    const auto marked = [&] {
        bool checked = false;
        whenOpened([&](QWidget& menu) {
            for (const QAction* entry : menu.actions())
                if (entry->text() == u"Show Tooltips"_s)
                    checked = entry->isChecked();
            choose(menu, u"Show Tooltips"_s);
        });
        window.menuBar()->setActiveAction(window.menuBar()->actions().front());
        EXPECT_TRUE(QTest::qWaitFor([] { return !QApplication::activePopupWidget(); }));
        return checked;
    };
    EXPECT_TRUE(marked());
    EXPECT_FALSE(uiState().settings.tooltips);
    EXPECT_FALSE(marked());
    // The second call of marked() switched the tooltips on again. Now the setting changes without
    // the menu, and the mark must follow at the next opening, so it can't be one the menu
    // remembers.
    writableUiState().settings.tooltips = false;
    EXPECT_FALSE(marked());
}

TEST_F(MenuTest, ABrowserPictureOffersWhatTheSelectionAllows) {
    using namespace ck::browser;
    addTitledCommands({grid::Edit, grid::Edit_Contextual, clip::Copy_Contextual, clip::Paste,
                       clip::Paste_Contextual, grid::ClearEditHistory, grid::ClearEditHistory_Ctx,
                       BatchExport_BrowserSelection_OrContext, catalog::Add_ContextFile_To_ContextProject,
                       catalog::Add_SelectedFiles_To_ContextProject, catalog::Remove_ContextFiles_FromProject,
                       catalog::Remove_SelectedFiles_FromProject, catalog::Add_ContextFile_To_NewProject,
                       catalog::Add_SelectedFiles_To_NewProject, grid::SetRating_1, grid::SelectAll,
                       grid::InvertSelection, grid::RefreshBrowserImages, grid::MoveToTrash_Contextual});
    BrowserSelection selection{.contextItem = SelectionItem{"/a.jpg", {}},
                               .items = {{"/a.jpg", {}}, {"/b.jpg", {}}, {"/c.jpg", {}}},
                               .contextSelected = true};
    const auto entries = [&] {
        return entriesOf(Menu(menu_defs::browserItemContextMenu(selection), &window));
    };
    const auto deleteProjects = [] {
        for (const ProjectListItem& each : catalogInstance().listProjects())
            catalogInstance().deleteProject(each.id);
    };
    deleteProjects();
    const std::string project = catalogInstance().createProject("A&B");
    catalogInstance().createProject("C");
    EXPECT_EQ(entries().size(), 16);
    EXPECT_EQ(entries().front(), u"Edit 3 Images"_s);
    const auto adding = menu_defs::browserItemContextMenu(selection)[6];
    EXPECT_EQ(adding.title, u"Add 3 Images to Project"_s);
    ASSERT_EQ(adding.submenu.size(), 2);
    // Qt takes a single & in a menu text as the mark of a shortcut letter, so the one in the name
    // has to be doubled.
    EXPECT_EQ(adding.submenu[0].title, u"A&&B"_s);
    EXPECT_EQ(adding.submenu[0].args.project, project);
    EXPECT_EQ(adding.submenu[0].args.selection.items.size(), 3);

    deleteProjects();
    // The clicked picture now counts as outside the selection: the first entry is the contextual
    // command instead of one that names three images. With no projects left, the submenu for
    // adding to one is missing.
    selection.contextSelected = false;
    EXPECT_EQ(entries().size(), 16);
    EXPECT_EQ(entries().front(), QString::fromLatin1(grid::Edit_Contextual));
    EXPECT_FALSE(entries().contains(u"Add to Project"_s));
    EXPECT_FALSE(entries().contains(u"Reveal in Browser"_s));

    menuHost().revealInBrowser = [](const std::string&) {};
    // A slot makes the picture part of a project. Together with the host's function this brings
    // the entry for revealing it, and the one for the bin goes.
    selection.contextItem->slotId = "slot";
    EXPECT_TRUE(entries().contains(u"Reveal in Browser"_s));
    EXPECT_FALSE(entries().contains(QString::fromLatin1(grid::MoveToTrash_Contextual)));
    // The host outlives this test, and a function left in it could bring the reveal entry into
    // later menus.
    menuHost() = {};
}
