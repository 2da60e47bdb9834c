/*
 * Drives the shared CommandManager through keys, direct calls and buttons and records in ran which
 * actions took place. A hotkey, execute() or a click only queues a command; the action follows
 * when the event loop turns, so processEvents() has to come before a look at the record. The tests
 * register their commands under short keys in the one manager instance, and SetUp() clears the
 * record and the held modifiers, which would otherwise carry over.
 */
#include "commands/CommandManager.h"
#include "app/GuiWait.h"
#include "app/UIStateService.h"
#include "commands/HotkeySheet.h"
#include "support/LogCapture.h"
#include "support/UserActions.h"

#include <QDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QThread>
#include <QTimer>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::HasSubstr;
using enum HotkeyModifier;

namespace {
/// What the test's commands did, in turn.
std::vector<std::string> ran;

CommandAction note(const std::string& name) {
    return [name] { ran.push_back(name); };
}

struct CommandManagerTest : testing::Test {
    CommandManager& manager = CommandManager::instance();

    void SetUp() override {
        ran.clear();
        manager.setPressedModifiers({});
    }
    /// What ran by the key.
    std::vector<std::string> hit(int key, QEvent::Type type = QEvent::KeyPress) {
        ran.clear();
        // The result says whether the key found a command, not that it has run: the record must
        // still be empty here and may fill only in processEvents().
        const bool handled = manager.handleKeyEvent(key, type);
        EXPECT_TRUE(ran.empty()) << "within the key event";
        QCoreApplication::processEvents();
        EXPECT_EQ(handled, !ran.empty());
        return ran;
    }
};
} // namespace

TEST_F(CommandManagerTest, KeysReachWhatTheyMeanUnlessItIsOff) {
    bool runnable = true;
    manager.add({
        {.key = "a", .hotkey = {Qt::Key_F5}, .initiallyEnabled = true, .action = note("press")},
        {.key = "b",
         .hotkey = {Qt::Key_F5},
         .fireOnPress = false,
         .fireOnRelease = true,
         .initiallyEnabled = true,
         .action = note("release")},
        {.key = "c", .hotkey = {Qt::Key_F6}, .action = note("off")},
        {.key = "d",
         .hotkey = {Qt::Key_F7},
         .initiallyEnabled = true,
         .runnablePredicate = [&] { return runnable; },
         .action = note("when runnable")},
        {.key = "e", .initiallyEnabled = true, .action = note("no key")},
    });
    EXPECT_THAT(hit(Qt::Key_F5), ElementsAre("press"));
    // A press asks for exactly the hotkey's modifiers, so F5 with Shift held finds nothing. The
    // release goes by the key alone and still counts when the modifiers have changed meanwhile.
    manager.setPressedModifiers(Shift);
    EXPECT_THAT(hit(Qt::Key_F5), ElementsAre()) << "Shift is held";
    EXPECT_THAT(hit(Qt::Key_F5, QEvent::KeyRelease), ElementsAre("release"));
    manager.setPressedModifiers({});
    EXPECT_THAT(hit(Qt::Key_F6), ElementsAre());
    // Command e has no hotkey, and key code 0 must not count as a match for that.
    EXPECT_THAT(hit(0), ElementsAre());
    EXPECT_THAT(hit(Qt::Key_F7), ElementsAre("when runnable"));
    runnable = false;
    EXPECT_THAT(hit(Qt::Key_F7), ElementsAre());
}

TEST_F(CommandManagerTest, TextFieldsMenusAndDialogsKeepTheirKeys) {
    manager.add({
        {.key = "a", .hotkey = {Qt::Key_F5}, .initiallyEnabled = true, .action = note("anywhere")},
        {.key = "b",
         .hotkey = {Qt::Key_F5},
         .ignoreInTextField = true,
         .initiallyEnabled = true,
         .action = note("outside")},
        {.key = "c",
         .hotkey = {Qt::Key_F5},
         .pressNeedsTextField = true,
         .initiallyEnabled = true,
         .action = note("inside")},
    });
    using testing::UnorderedElementsAre;
    QWidget window;
    QLineEdit field(&window);
    showActive(window);
    field.clearFocus();
    EXPECT_THAT(hit(Qt::Key_F5), UnorderedElementsAre("anywhere", "outside"));
    field.setFocus();
    EXPECT_THAT(hit(Qt::Key_F5), UnorderedElementsAre("anywhere", "inside"));

    // exec() doesn't return until the menu is closed, so the callback has to be in place first,
    // and it has to close the menu itself or the test would hang.
    whenOpened([&](QWidget& menu) {
        EXPECT_THAT(hit(Qt::Key_F5), ElementsAre());
        menu.close();
    });
    QMenu menu(&window);
    menu.addAction(u"Entry"_s);
    menu.exec();
    whenOpened([&](QWidget& dialog) {
        EXPECT_THAT(hit(Qt::Key_F5), ElementsAre());
        dialog.close();
    });
    QDialog(&window).exec();
}

TEST_F(CommandManagerTest, ADoubleClickAsksOnce) {
    manager.add({{.key = "a",
                  .initiallyEnabled = true,
                  .action =
                      [] {
                          ran.emplace_back("asked");
                          QDialog question;
                          QTimer::singleShot(50, &question, &QDialog::accept);
                          question.exec();
                      }},
                 {.key = "b", .initiallyEnabled = true, .action = [] {
                      ran.emplace_back("within the dialog");
                      QApplication::activeModalWidget()->close();
                  }}});
    // Both calls are queued before either runs. The first action opens its question, whose nested
    // event loop meets the second call while a dialog is open that wasn't there when the call was
    // made, so it is dropped.
    manager.execute("a");
    manager.execute("a");
    QCoreApplication::processEvents();
    EXPECT_THAT(ran, ElementsAre("asked"));

    QDialog dialog;
    // This call is made after the dialog opened and from within it, so it does run.
    QTimer::singleShot(0, &dialog, [&] { manager.execute("b"); });
    // Ends the dialog after a minute if b never closes it, so that a failure shows up in the check
    // below instead of as a hang.
    QTimer::singleShot(60'000, &dialog, &QDialog::accept);
    dialog.exec();
    EXPECT_THAT(ran, ElementsAre("asked", "within the dialog"));
}

TEST_F(CommandManagerTest, KeysHitBeforeTheGuiWaitsAreNotLost) {
    manager.add({{.key = "a",
                  .action =
                      [] {
                          keepGuiAlive([] { QThread::msleep(200); });
                          ran.emplace_back("waited");
                      }},
                 {.key = "b", .action = note("next")},
                 {.key = "c", .action = note("last")}});
    // b and c are queued before a starts. While a waits 200 ms in keepGuiAlive() they must neither
    // overtake it nor be dropped like the second half of a double click.
    for (const char* key : {"a", "b", "c"})
        manager.execute(key);
    // Ends only when all three have run; WaitForMoreEvents sleeps between events instead of
    // spinning.
    while (ran.size() < 3)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_THAT(ran, ElementsAre("waited", "next", "last"));
}

TEST_F(CommandManagerTest, OnlyWorkThatWasDoneIsAnnounced) {
    std::vector<std::string> notices;
    const auto subscription = UIStateService::instance().notificationSubject.subscribe(
        [&](const std::string& text) { notices.push_back(text); });
    QObject receiver;
    // The result decides on the notice: false holds it back, while true or having no action lets
    // it out. whenExecuted() reports all three, so b is in ran but not among the notices.
    manager.add({
        {.key = "a", .action = [] { return true; }, .notice = u"done"_s},
        {.key = "b", .action = [] { return false; }, .notice = u"failed"_s},
        {.key = "c", .notice = u"without action"_s},
    });
    for (const std::string key : {"a", "b", "c"}) {
        manager.whenExecuted(key, &receiver, [key] { ran.push_back(key); });
        manager.execute(key);
    }
    QCoreApplication::processEvents();
    EXPECT_THAT(ran, ElementsAre("a", "b", "c"));
    EXPECT_THAT(notices, ElementsAre("done", "without action"));
}

TEST_F(CommandManagerTest, ControlsFollowTheirCommandAndMayGoBeforeIt) {
    static bool possible = false; // asked for as long as the program runs
    manager.add({{.key = "a",
                  .title = u"Undo"_s,
                  .tooltip = u"Undo Last Edits"_s,
                  .hotkey = {Qt::Key_Z, {Ctrl}},
                  .setButtonText = true,
                  .hideWhenDisabled = true,
                  .enabledPredicate = [] { return possible; },
                  .action = note("undo")}});
    QWidget window;
    window.show();
    QPushButton button(&window);
    auto gone = std::make_unique<QPushButton>(&window);
    manager.addControl("a", &button);
    manager.addControl("a", gone.get());
    // Destroyed while still registered, so the later refresh() must not touch it.
    gone.reset();
    // addControl() has already set up the button, without a refresh(). The tip is the tooltip
    // followed by the hotkey in brackets.
    EXPECT_EQ(button.toolTip(), u"Undo Last Edits (Ctrl+Z)"_s);
    EXPECT_EQ(button.text(), u"Undo"_s);
    EXPECT_FALSE(button.isVisible());
    possible = true;
    manager.refresh();
    EXPECT_TRUE(button.isVisible() && button.isEnabled());
    button.click();
    EXPECT_THAT(ran, ElementsAre()) << "the button's own handlers come first";
    QCoreApplication::processEvents();
    EXPECT_THAT(ran, ElementsAre("undo"));
}

TEST_F(CommandManagerTest, UnknownKeysAreLogged) {
    const LogCapture log;
    manager.execute("ck.nothing");
    EXPECT_THAT(log.text(), HasSubstr("Command not found: ck.nothing"));
}

TEST_F(CommandManagerTest, TheSheetListsDescribedKeysInTheirGroups) {
    const auto row = [](const char* key, const char* group, Hotkey hotkey, const QString& keys = {}) {
        return CommandDefinition{.key = key,
                                 .hotkey = std::move(hotkey),
                                 .sheetGroup = group,
                                 .sheetDescription = QString::fromLatin1(key),
                                 .sheetKeys = keys};
    };
    // Two rows don't reach the sheet: "no key" has no hotkey, and the row with the empty key has
    // no description. For "next" the given keys replace Right but leave Ctrl, and their spare
    // spaces vanish, which gives "Ctrl ← →".
    manager.add({
        row("z", "Zoo", {Qt::Key_Z}),
        row("next", hotkeyGroup::editor, {Qt::Key_Right, {Ctrl}}, u" ←  → "_s),
        row("undo", hotkeyGroup::editor, {Qt::Key_Z, {Ctrl}}),
        row("no key", hotkeyGroup::editor, {}),
        row("", hotkeyGroup::editor, {Qt::Key_A}),
        row("help", hotkeyGroup::global, {Qt::Key_F1}),
        row("a", "Aquarium", {Qt::Key_A}),
    });
    std::string sheet;
    for (const HotkeySheetGroup& group : buildHotkeySheet()) {
        sheet += group.name + ":";
        for (const HotkeySheetItem& item : group.items)
            sheet += " " + (item.description + u'=' + item.keys.join(u' ')).toStdString();
        sheet += "\n";
    }
    // Global and Editor come first although Zoo was registered before them. The other groups
    // follow by name, so Aquarium stands before Zoo.
    EXPECT_EQ(sheet, "Global: help=F1\n"
                     "Editor: next=Ctrl ← → undo=Ctrl Z\n"
                     "Aquarium: a=A\n"
                     "Zoo: z=Z\n");
}
