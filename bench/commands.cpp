/*
 * Measures the refresh of all commands with their buttons, a key press, a context menu and a long
 * list that moves on by one row. main registers the commands and waits until its window is active
 * before the first measurement. The functions work on the same window and shared CommandManager,
 * so buttons and commands added by one are still there for the next.
 */
#include "commands/definitions/Commands.h"
#include "Bench.h"
#include "app/Paths.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "commands/MenuDefinitions.h"
#include "program/OrvitoneApp.h"
#include "ui/kit/BaseListView.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QTemporaryDir>

// What happens at each publication and under each click, with every command of the program.

namespace {
// Its number as text is the key by which List::fill finds a row again.
struct Row : BaseListItem {
    explicit Row(int number)
        : BaseListItem({200, 24})
        , name(std::to_string(number)) {}
    std::string key() const override { return name; }
    const std::string name;
};

struct List : BaseListView {
    List()
        : BaseListView(ScrollDirection::Vertical) {
        itemSize = {200, 24};
        resize(220, 600);
        show();
    }
    /// Lists 2,000 rows from the first on.
    void fill(int first) {
        std::vector<BaseListItem*> rows;
        for (int number = first; number < first + 2000; ++number) {
            // Rows that the list has already are used again. After a fill from 5, which ends at
            // 2004, a fill from 6 finds 1,999 rows and makes only row 2005.
            BaseListItem* const known = findItem(std::to_string(number));
            rows.push_back(known ? known : new Row(number));
        }
        setItems(rows);
        // Paints into a pixmap at once, which brings layout and painting into the measured time.
        grab();
    }
};

void benchRefresh(const Bench& bench, QWidget& window) {
    CommandManager& manager = CommandManager::instance();
    // The buttons belong to the window and stay after this function.
    for (const auto& [key, command] : manager.commands())
        for (int i = 0; i < 2; ++i)
            manager.addControl(key, new QPushButton(&window));
    const auto name =
        "refresh of " + std::to_string(manager.commands().size()) + " commands with two buttons each";
    bench.run(name, [&] { manager.refresh(); });
}

void benchKey(const Bench& bench, QWidget& window) {
    bool ran = false;
    CommandManager::instance().add(
        {{.key = "bench", .hotkey = {Qt::Key_F9}, .initiallyEnabled = true, .action = [&] { ran = true; }}});
    bench.run("a key until its command has run", [&] {
        QKeyEvent press(QEvent::KeyPress, Qt::Key_F9, Qt::NoModifier);
        // Sends the key once, then handles events only if the command hasn't run within that call.
        for (QCoreApplication::sendEvent(&window, &press); !ran;)
            QCoreApplication::processEvents();
        // Otherwise the next run would end without waiting for its command.
        ran = false;
    });
}

void benchMenu(const Bench& bench, QWidget& window) {
    for (int i = 0; i < 200; ++i)
        catalogInstance().createProject("Project " + std::to_string(i));
    const BrowserSelection selection{.contextItem = SelectionItem{"/photo.jpg", {}}, .items = {}};
    // The menu is a temporary object, so each run builds, paints and destroys one.
    bench.run("the menu of a picture with 200 projects",
              [&] { Menu(menu_defs::browserItemContextMenu(selection), &window).grab(); });
}
} // namespace

int main(int argc, char** argv) {
    const QTemporaryDir folder;
    // The settings of the user stay out of it.
    qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    const OrvitoneApp application(argc, argv);
    loadApplicationFonts();
    loadQss();
    commands::addAllCommandsTo(CommandManager::instance());
    QWidget window;
    window.setStyleSheet(appStyleSheet());
    window.show();
    window.activateWindow();
    UIStateService::instance().setMainWindow(&window);
    while (!window.isActiveWindow())
        QCoreApplication::processEvents();

    const Bench bench(1 << 20);
    benchRefresh(bench, window);
    benchKey(bench, window);
    benchMenu(bench, window);
    List list;
    // Lives outside the work, so that each run starts one row further. The very first has to make
    // all 2,000 rows, but that is the untimed run with which medianMs begins.
    int first = 0;
    bench.run("a list of 2,000 rows of which one is new", [&] { list.fill(++first); });
}
