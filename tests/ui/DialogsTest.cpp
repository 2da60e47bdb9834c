/*
 * Checks what the modal dialogs answer to clicks, keys and closing. Each question blocks until its
 * dialog is gone, so the user's action is scheduled first and runs inside the dialog's own event
 * loop. Buttons are found by their position among the dialog's children.
 */
#include "ui/Dialogs.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QTimer>
#include <gtest/gtest.h>

namespace {
/// Does something with the next modal dialog, as its user would.
void whenShown(const std::function<void(QWidget&)>& act) {
    // A timer of 0 fires only when an event loop runs, which is first that of the dialog. A modal
    // dialog must be open by then, as the pointer isn't checked.
    QTimer::singleShot(0, [act] { act(*QApplication::activeModalWidget()); });
}

void press(QWidget& receiver, int key) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
    QApplication::sendEvent(&receiver, &event);
}

QStringList captions(const QWidget& dialog) {
    QStringList texts;
    for (const auto* button : dialog.findChildren<QPushButton*>())
        texts << button->text();
    return texts;
}

void click(QWidget& dialog, qsizetype button) {
    dialog.findChildren<QPushButton*>()[button]->click();
}
} // namespace

TEST(Dialogs, ConfirmationTellsYesFromEverythingElse) {
    QStringList shown;
    whenShown([&](QWidget& dialog) {
        // Copied while the dialog is open, since its buttons can't be asked after the call
        // returns.
        shown = captions(dialog);
        click(dialog, 1);
    });
    EXPECT_TRUE(askConfirmation(QStringLiteral("Sure?")));
    EXPECT_EQ(shown, QStringList({QStringLiteral("No"), QStringLiteral("Yes")}));

    whenShown([](QWidget& dialog) { click(dialog, 0); });
    EXPECT_FALSE(askConfirmation(QStringLiteral("Sure?")));
    whenShown([](QWidget& dialog) { press(dialog, Qt::Key_Escape); });
    EXPECT_FALSE(askConfirmation(QStringLiteral("Sure?")));
    whenShown([](QWidget& dialog) { dialog.close(); });
    EXPECT_FALSE(askConfirmation(QStringLiteral("Sure?")));
    // The focus lies on one of the buttons, which must not take the key for itself.
    whenShown([](QWidget& dialog) { press(*dialog.findChildren<QPushButton*>().front(), Qt::Key_Return); });
    EXPECT_TRUE(askConfirmation(QStringLiteral("Sure?")));
}

TEST(Dialogs, ChoicesTellApartChoiceKeyAndCancel) {
    const QStringList choices = {QStringLiteral("Cancel"), QStringLiteral("Don't save"),
                                 QStringLiteral("Save")};
    // Packs the three parts of the answer into one tuple, so that a check also covers the parts
    // that must stay unset.
    const auto ask = [&](const std::function<void(QWidget&)>& act) {
        whenShown(act);
        const ChoiceResult result = askChoices(QStringLiteral("Save changes?"), choices);
        return std::tuple(result.choice, result.acceptedByKey, result.cancelled);
    };
    EXPECT_EQ(ask([](QWidget& dialog) { click(dialog, 1); }), std::tuple(1, false, false));
    // The key accepts without naming a button: the choice stays -1, and the caller has to look at
    // acceptedByKey to tell this from a cancel, which gives -1 as well.
    EXPECT_EQ(ask([](QWidget& dialog) { press(dialog, Qt::Key_Enter); }), std::tuple(-1, true, false));
    EXPECT_EQ(ask([](QWidget& dialog) { dialog.close(); }), std::tuple(-1, false, true));
}

TEST(Dialogs, LongTextsFitTheirDialog) {
    MessageDialog dialog(QStringLiteral("A long message that needs several lines. ").repeated(30));
    dialog.show();
    const auto* text = dialog.findChild<QLabel*>();
    // The label must be as high as its wrapped text needs at this width, but less than half as
    // much again: for a need of 200, from 200 to 299.
    EXPECT_GE(text->height(), text->heightForWidth(text->width()));
    EXPECT_LT(text->height(), text->heightForWidth(text->width()) * 3 / 2);
}
