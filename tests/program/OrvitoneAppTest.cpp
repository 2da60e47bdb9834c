/*
 * Sends hand-made Qt events to a small child widget and checks what the application object does
 * with them before, or instead of, handing them on. The receiver's count tells whether an event
 * got through to the widget, while the command manager and the UI state service show what the
 * application did with it. Both are singletons that outlast a test, so SetUp() and TearDown() put
 * back what the tests change there. The last test needs no window and only varies an environment
 * variable.
 */
#include "program/OrvitoneApp.h"

#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "commands/Menu.h"
#include "commands/definitions/GlobalActions.h"
#include "support/UIState.h"
#include "support/UserActions.h"
#include "ui/kit/TextEdit.h"

#include <QCheckBox>
#include <QFileOpenEvent>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QMouseEvent>
#include <QPushButton>
#include <QTest>
#include <gmock/gmock.h>

namespace {
/// Counts the events of one type, and may throw at them.
class Receiver : public QWidget {
public:
    using QWidget::QWidget;
    // Counts before it throws, so a test can tell a handler that failed from one that was never
    // reached.
    bool event(QEvent* event) override {
        if (event->type() == watched) {
            ++received;
            if (fails)
                throw std::runtime_error("broken handler");
        }
        return QWidget::event(event);
    }
    QEvent::Type watched = QEvent::KeyPress;
    int received = 0;
    bool fails = false;
};

class OrvitoneAppTest : public testing::Test {
protected:
    void SetUp() override {
        // The held keys live in a singleton, so a test that ended amid a key press would pass them
        // on to the next one.
        CommandManager::instance().setPressedModifiers({});
        UIStateService::instance().setMainWindow(&window);
        showActive(window);
    }
    // Puts back default settings, for instance after the tooltips were switched off.
    void TearDown() override { writableUiState() = {}; }

    /// With the modifiers that were held before.
    bool key(QEvent::Type type, int code, Qt::KeyboardModifiers modifiers = {}) {
        // The result says whether anybody handled the event, which the test of the failing handler
        // relies on.
        QKeyEvent event(type, code, modifiers);
        return QCoreApplication::sendEvent(&receiver, &event);
    }

    QWidget window;
    // Declared after the window, so it is destroyed first. The other way round, the window would
    // delete a child that is not on the heap.
    Receiver receiver{&window};
};
} // namespace

TEST_F(OrvitoneAppTest, KnowsTheHeldModifiersFromEachKey) {
    const auto held = [] { return CommandManager::instance().pressedModifiers(); };
    key(QEvent::KeyPress, Qt::Key_Shift);
    // The event itself carried no modifiers, so Shift can only come from the key code.
    EXPECT_EQ(held(), HotkeyModifier::Shift);
    // Alt has another name while Shift is held, but not when it is released.
    key(QEvent::KeyPress, Qt::Key_Meta, Qt::ShiftModifier);
    key(QEvent::KeyRelease, Qt::Key_Shift, Qt::ShiftModifier | Qt::AltModifier);
    key(QEvent::KeyRelease, Qt::Key_Alt, Qt::AltModifier);
    // Shift and Alt went down and both came up again. Alt was pressed as Key_Meta and released as
    // Key_Alt, and must not be left over.
    EXPECT_EQ(held(), ModifierSet());
    // The two presses; releases are not watched. Keeping track of modifiers leaves the keys to the
    // widget.
    EXPECT_EQ(receiver.received, 2);

    // Also while the commands don't listen, and until another program is used.
    QWidget otherWindow;
    UIStateService::instance().setMainWindow(&otherWindow);
    key(QEvent::KeyPress, Qt::Key_Control);
    EXPECT_EQ(held(), HotkeyModifier::Ctrl);
    // The release of Ctrl would go to the other program, so the set has to be emptied here.
    QEvent deactivate(QEvent::ApplicationDeactivate);
    QCoreApplication::sendEvent(qApp, &deactivate);
    EXPECT_EQ(held(), ModifierSet());
}

TEST_F(OrvitoneAppTest, KeysButtonsBoxesAndMenusReachTheSameCommand) {
    std::vector<std::string> images;
    static bool possible; // asked for as long as the program runs
    possible = true;
    const auto runs = [&] {
        // Lets queued work finish before the list is read. The exchange empties it, so each check
        // sees only its own runs.
        QCoreApplication::processEvents();
        return std::exchange(images, {});
    };
    CommandManager::instance().add(
        {{.key = "show",
          .title = QStringLiteral("Show"),
          .hotkey = {Qt::Key_F9},
          .enabledPredicate = [] { return possible; },
          .action = [&](const CommandArgs& args) { images.push_back(args.imageFile.value_or("current")); }},
         {.key = "fail", .hotkey = {Qt::Key_F10}, .initiallyEnabled = true, .action = [] {
              throw std::runtime_error("broken command");
          }}});
    QPushButton button(&window);
    QCheckBox box(&window);
    CommandManager::instance().addControl("show", &button);
    CommandManager::instance().addControl("show", &box);
    const Menu menu({{.command = "show", .args = {.imageFile = "a.jpg"}}}, &window);
    const auto useAll = [&] {
        QTest::keyClick(&receiver, Qt::Key_F9);
        button.click();
        box.click();
        menu.actions().front()->trigger();
    };
    UIStateService::instance().setReady();
    UIStateService::instance().publish();
    useAll();
    // Key, button and box pass no image, which the action notes as "current"; the menu entry
    // passes its own.
    EXPECT_THAT(runs(), testing::ElementsAre("current", "current", "current", "a.jpg"));
    EXPECT_EQ(receiver.received, 0) << "the command took the key";

    QMenu popup(&window);
    QTest::keyClick(&popup, Qt::Key_F9);
    EXPECT_THAT(runs(), testing::IsEmpty()) << "the menu needs its keys";

    // The exception must not come out of the key event, and this command adds no image.
    QTest::keyClick(&receiver, Qt::Key_F10);
    EXPECT_THAT(runs(), testing::IsEmpty());
    possible = false;
    // Published again after the flag changed, so that the predicate's new answer can take effect.
    UIStateService::instance().publish();
    useAll();
    EXPECT_THAT(runs(), testing::IsEmpty());
    // Only the last F9 arrived: its command was disabled, so it was an ordinary key again.
    EXPECT_EQ(receiver.received, 1);
}

TEST_F(OrvitoneAppTest, ShowsToolTipsOnlyWhenWanted) {
    receiver.watched = QEvent::ToolTip;
    QHelpEvent toolTip(QEvent::ToolTip, {}, {});
    writableUiState().settings.tooltips = false;
    // Reported as handled although the widget never saw it.
    EXPECT_TRUE(QCoreApplication::sendEvent(&receiver, &toolTip));
    EXPECT_EQ(receiver.received, 0);
    writableUiState().settings.tooltips = true;
    QCoreApplication::sendEvent(&receiver, &toolTip);
    EXPECT_EQ(receiver.received, 1);
}

TEST_F(OrvitoneAppTest, AClickElsewhereEndsEditing) {
    TextEdit text(&window);
    text.setReadOnly(false);
    text.setGeometry(0, 100, 100, 30);
    text.show();
    text.setFocus(Qt::MouseFocusReason);
    // Without the focus at the start, the checks below would prove nothing.
    ASSERT_EQ(QApplication::focusWidget(), &text);

    const auto click = [&](QWidget& widget) {
        const QPointF place = widget.mapToGlobal(QPoint(5, 5));
        QMouseEvent press(QEvent::MouseButtonPress, {5, 5}, place, Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&widget, &press);
    };
    // A click into the field itself leaves it editable.
    click(text);
    EXPECT_FALSE(text.isReadOnly());
    receiver.watched = QEvent::MouseButtonPress;
    click(receiver);
    EXPECT_TRUE(text.isReadOnly());
    // The click that ended the editing still does its work where it landed.
    EXPECT_EQ(receiver.received, 1);

    // An ordinary line edit has no read-only state to return to; it just loses the focus.
    QLineEdit plain(&window);
    plain.setGeometry(0, 140, 100, 30);
    plain.show();
    plain.setFocus();
    click(plain);
    EXPECT_TRUE(plain.hasFocus());
    click(receiver);
    EXPECT_FALSE(plain.hasFocus());
}

TEST_F(OrvitoneAppTest, AFailingHandlerDoesNotEndTheProgram) {
    receiver.fails = true;
    EXPECT_FALSE(key(QEvent::KeyPress, Qt::Key_A));
    EXPECT_EQ(receiver.received, 1);
}

TEST_F(OrvitoneAppTest, ToolTipsShowNamesAsTheyAre) {
    // Taken as rich text, this would show a bold 1 and lose the tags.
    receiver.setToolTip(QStringLiteral("/photos/<b>1</b>"));
    QHelpEvent hover(QEvent::ToolTip, {}, {});
    QCoreApplication::sendEvent(&receiver, &hover);
    const QWidgetList windows = QApplication::topLevelWidgets();
    // Qt shows tips in a private top-level QLabel subclass, which can only be found by its class
    // name.
    const auto tip =
        std::ranges::find_if(windows, [](QWidget* shown) { return shown->inherits("QTipLabel"); });
    ASSERT_NE(tip, windows.end());
    EXPECT_EQ(static_cast<QLabel*>(*tip)->textFormat(), Qt::PlainText);
}

TEST_F(OrvitoneAppTest, ConsumesFileOpenEventsWithoutAMainWindow) {
    UIStateService::instance().setMainWindow(nullptr);
    receiver.watched = QEvent::FileOpen;
    for (const QString& path : {QString(), QStringLiteral("/photo.jpg")}) {
        QFileOpenEvent event(path);
        // Taken by the application in both cases, so the widget's count stays at zero.
        EXPECT_TRUE(QCoreApplication::sendEvent(&receiver, &event));
    }
    EXPECT_EQ(receiver.received, 0);
}

TEST(GlobalActions, TheManualOpensOnlyFromASecureWebsite) {
    // The last one has the right scheme but names no host.
    for (const char* website : {"", "http://example.org", "file:///usr/bin", "https:"}) {
        qputenv("ORVITONE_WEBSITE", website);
        EXPECT_FALSE(actions::openOnlineManual()) << website;
    }
    qunsetenv("ORVITONE_WEBSITE");
}
