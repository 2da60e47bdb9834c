/*
 * Opens the dialogs for questions, presets, metadata and shortcuts, and checks what they show and
 * return. The modal ones block their caller until they are closed, so a test first hands
 * whenOpened() the action that will answer the dialog and only then opens it. The others are built
 * directly and read through their labels.
 */
#include "ui/dialogs/Dialogs.h"

#include "commands/CommandManager.h"
#include "support/UserActions.h"
#include "ui/dialogs/HotkeySheetDialog.h"
#include "ui/dialogs/MetadataDialog.h"
#include "ui/dialogs/PresetInfoDialog.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {
// Sends the key straight to the receiver, so the result doesn't depend on which window or widget
// has the focus.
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

// Takes the button by its place among the children; captions() lists them in the same order.
void click(QWidget& dialog, qsizetype button) {
    dialog.findChildren<QPushButton*>()[button]->click();
}
} // namespace

TEST(Dialogs, ConfirmationTellsYesFromEverythingElse) {
    QStringList shown;
    // Has to be set up before askConfirmation(), which returns only when the dialog is closed.
    // Button 0 is No and button 1 is Yes.
    whenOpened([&](QWidget& dialog) {
        shown = captions(dialog);
        click(dialog, 1);
    });
    EXPECT_TRUE(askConfirmation(QStringLiteral("Sure?")));
    EXPECT_EQ(shown, QStringList({QStringLiteral("No"), QStringLiteral("Yes")}));

    // No, Escape and closing the window all have to count as a refusal.
    whenOpened([](QWidget& dialog) { click(dialog, 0); });
    EXPECT_FALSE(askConfirmation(QStringLiteral("Sure?")));
    whenOpened([](QWidget& dialog) { press(dialog, Qt::Key_Escape); });
    EXPECT_FALSE(askConfirmation(QStringLiteral("Sure?")));
    whenOpened([](QWidget& dialog) { dialog.close(); });
    EXPECT_FALSE(askConfirmation(QStringLiteral("Sure?")));
    // The focus lies on one of the buttons, which must not take the key for itself.
    whenOpened([](QWidget& dialog) { press(*dialog.findChildren<QPushButton*>().front(), Qt::Key_Return); });
    EXPECT_TRUE(askConfirmation(QStringLiteral("Sure?")));
}

TEST(Dialogs, ChoicesTellApartChoiceKeyAndCancel) {
    const QStringList choices = {QStringLiteral("Cancel"), QStringLiteral("Don't save"),
                                 QStringLiteral("Save")};
    // Gives the index of the choice, whether a key accepted the dialog, and whether it was
    // cancelled.
    const auto ask = [&](const std::function<void(QWidget&)>& act) {
        whenOpened(act);
        const ChoiceResult result = askChoices(QStringLiteral("Save changes?"), choices);
        return std::tuple(result.choice, result.acceptedByKey, result.cancelled);
    };
    EXPECT_EQ(ask([](QWidget& dialog) { click(dialog, 1); }), std::tuple(1, false, false));
    // Enter accepts without naming a choice, so the index is -1 as it is for closing; only the two
    // flags tell these cases apart.
    EXPECT_EQ(ask([](QWidget& dialog) { press(dialog, Qt::Key_Enter); }), std::tuple(-1, true, false));
    EXPECT_EQ(ask([](QWidget& dialog) { dialog.close(); }), std::tuple(-1, false, true));
}

TEST(Dialogs, LongTextsFitTheirDialog) {
    MessageDialog dialog(QStringLiteral("A long message that needs several lines. ").repeated(30));
    dialog.show();
    const auto* text = dialog.findChild<QLabel*>();
    // The label must be tall enough for its wrapped text, but less than half as tall again: if the
    // text needs 200 pixels, 200 to 299 are accepted.
    EXPECT_GE(text->height(), text->heightForWidth(text->width()));
    EXPECT_LT(text->height(), text->heightForWidth(text->width()) * 3 / 2);
}

TEST(Dialogs, ThePresetsNamesComeBackAsTyped) {
    PresetInfoDialog dialog(u"Film 400"_s, QString());
    whenOpened([](QWidget& shown) {
        // Only the first field is filled in; the author's name is left alone and comes back empty.
        QTest::keyClicks(shown.findChildren<QLineEdit*>()[0], u"Preset 1"_s);
        press(shown, Qt::Key_Return);
    });
    dialog.exec();
    EXPECT_TRUE(dialog.accepted);
    EXPECT_EQ(dialog.presetName(), u"Preset 1"_s);
    EXPECT_EQ(dialog.authorName(), QString());
}

TEST(Dialogs, MetadataHasLinesOnlyForWhatIsKnown) {
    const auto linesOf = [](const ImageInfo& shown) {
        const MetadataDialog dialog("a.jpg", shown);
        QStringList lines;
        for (const auto* label : dialog.findChildren<QLabel*>())
            lines << label->text();
        return lines.join(u' ');
    };
    // A width of 0 makes the size unknown although the height is given, so there is no line for
    // the dimensions. Of the camera only the make is known, and it stands without a model.
    ImageInfo image{{0, 400}, {}};
    image.exif.make = "Maker";
    EXPECT_EQ(linesOf(image), u"File: a.jpg Camera: Maker"_s);
    EXPECT_EQ(linesOf({{600, 400}, {"Maker", "M 1", "35 mm", "2025:03:02 09:05:03", 100, "f/2", "1/60", 35}}),
              u"File: a.jpg Dimensions: 600 x 400 Camera: Maker M 1 Lens: 35 mm Date: 2025:03:02 09:05:03 "
              "ISO: 100 Aperture: f/2 Shutter Speed: 1/60 Focal Length: 35 mm"_s);
}

TEST(Dialogs, TheSheetOfShortcutsCanBeSearched) {
    // Added with Editor first, yet the sheet lists Browser first.
    CommandManager::instance().add({
        {.key = "undo",
         .hotkey = {Qt::Key_Z, {HotkeyModifier::Ctrl}},
         .sheetGroup = "Editor",
         .sheetDescription = u"Undo last edit"_s},
        {.key = "next", .hotkey = {Qt::Key_Down}, .sheetGroup = "Browser", .sheetDescription = u"Next"_s},
    });
    QWidget window;
    // The sheet becomes a child of the main window, where the test looks for it.
    UIStateService::instance().setMainWindow(&window);
    showOnce<HotkeySheetDialog>();
    // The second call must not create another sheet.
    showOnce<HotkeySheetDialog>();
    const auto sheets = window.findChildren<HotkeySheetDialog*>();
    ASSERT_EQ(sheets.size(), 1);
    const auto shown = [&](const QString& search) {
        sheets.front()->findChild<QLineEdit*>()->setText(search);
        QStringList texts;
        // Labels that don't match the search may stay in the sheet hidden, so only the visible
        // ones count.
        for (const QLabel* label : sheets.front()->findChildren<QLabel*>())
            if (label->isVisible())
                texts << label->text();
        return texts.join(u' ');
    };
    EXPECT_EQ(shown({}), u"Browser Next ↓ Editor Undo last edit Ctrl Z"_s);
    // Case and outer spaces don't matter, and the words may match in different places: one in the
    // group, the other in the description.
    EXPECT_EQ(shown(u" EDITOR undo "_s), u"Editor Undo last edit Ctrl Z"_s);
    // The symbol of a key can be searched for as well.
    EXPECT_EQ(shown(u"↓"_s), u"Browser Next ↓"_s);
    EXPECT_EQ(shown(u"nothing"_s), QString());
}
