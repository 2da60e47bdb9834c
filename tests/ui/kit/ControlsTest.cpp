/*
 * Builds small widgets on their own and checks what their callers can observe: class names,
 * signals, pixels, popup sizes and animation values. No widget is shown; events, polishing and
 * grabbing are triggered by hand. The tests share no fixture, and only the icon test loads the
 * application's style sheet.
 */
#include "ui/kit/Controls.h"
#include "app/StyleSheet.h"
#include "ui/kit/Fade.h"

#include <QGraphicsOpacityEffect>
#include <QSignalSpy>
#include <QWheelEvent>
#include <gtest/gtest.h>

TEST(ButtonRowSwitch, StylesItsButtonsByPlaceAndState) {
    const auto classes = [](int count) {
        std::vector<ButtonRowSwitch::Item> items;
        for (int i = 0; i < count; ++i)
            items.push_back({std::to_string(i), "Item"});
        const ButtonRowSwitch row(items, 80, "1");
        EXPECT_EQ(row.width(), 80 * count);
        std::string all;
        // Cutting 18 characters leaves place and state. A single button has the key "0", so the
        // chosen "1" matches nothing and the result is "LeftOff ".
        for (const auto& item : items)
            all += row.buttonFor(item.key)->property("class").toString().mid(18).toStdString() + " ";
        return all;
    };
    EXPECT_EQ(classes(1), "LeftOff ");
    EXPECT_EQ(classes(2), "LeftOff RightOn ");
    EXPECT_EQ(classes(3), "LeftOff MiddleOn RightOff ");
}

TEST(ButtonRowSwitch, AnnouncesEveryClickButNoCall) {
    ButtonRowSwitch row({{"a", "A"}, {"b", "B"}}, 80, "a");
    QSignalSpy changed(&row, &ButtonRowSwitch::valueChanged);
    row.setValue("none");
    EXPECT_EQ(row.buttonFor("none"), nullptr);
    row.buttonFor("b")->click();
    // The button is already on, yet this click is announced too; the two signals come from the
    // clicks alone, none from setValue.
    row.buttonFor("b")->click();
    EXPECT_EQ(changed.size(), 2);
    EXPECT_EQ(row.value(), "b");
}

TEST(ComboBox, PopupFitsItsEntries) {
    ComboBox box;
    const QString film = QStringLiteral("Film");
    box.setChoices({{"a", film}, {"b", film}, {"c", film}});
    box.adjustPopupSize();
    EXPECT_EQ(box.view()->minimumSize(), QSize(124, 68));
    EXPECT_EQ(box.currentId(), "a");
    EXPECT_EQ(box.findId("C"), 2);
    EXPECT_EQ(box.findId("d"), -1);
    for (int i = 0; i < 42; ++i)
        box.addItem(film);
    box.adjustPopupSize();
    // Both heights fit 20 pixels an entry plus 8: 3 entries give 68, while 45 entries stop at the
    // height of 30, which is 608.
    EXPECT_EQ(box.view()->minimumSize(), QSize(124, 608));

    // One notch down would move a plain QComboBox to its next entry. Left unaccepted, the event
    // can go on to a scrolling parent.
    QWheelEvent turn({}, {}, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&box, &turn);
    EXPECT_EQ(box.currentIndex(), 0);
    EXPECT_FALSE(turn.isAccepted());
}

TEST(Controls, StarsShowTheRating) {
    QPushButton button;
    const auto picture = [&](int filled) {
        setStarsIcon(&button, filled, 5, 10, 2);
        return button.icon().pixmap(button.iconSize(), 2).toImage();
    };
    const QImage three = picture(3);
    // Five stars of 10 and four gaps of 2 make 58; the pixel ratio of 2 doubles that to 116.
    EXPECT_EQ(button.iconSize(), QSize(58, 10));
    EXPECT_EQ(three.size(), QSize(116, 20));
    // A star's middle lies at half its width; stars stand 24 pixels apart.
    EXPECT_EQ(three.pixelColor(10, 11), three.pixelColor(58, 11));
    EXPECT_NE(three.pixelColor(58, 11), three.pixelColor(82, 11));
    EXPECT_EQ(picture(9), picture(5));
}

TEST(Controls, IconButtonsShowTheirIcon) {
    loadQss();
    QWidget window;
    window.setStyleSheet(appStyleSheet());
    IconButton undo("iconButton44", "undoButton", &window);
    // Qt polishes a widget when it is first shown, so an unshown one has to be polished by hand
    // before it is measured.
    window.ensurePolished();
    undo.ensurePolished();
    undo.adjustSize();
    const QImage enabled = undo.grab().toImage();
    EXPECT_EQ(enabled.size(), QSize(44, 44));
    undo.setEnabled(false);
    EXPECT_NE(undo.grab().toImage(), enabled);
}

TEST(Fade, SharesOneEffectAndBoundsItsValues) {
    QWidget widget;
    QObject owner;
    const auto* first = createFadeAnimation(&widget, -5, &owner, -0.5F, 1.7F);
    const auto* second = createFadeAnimation(&widget, 250, &owner, 0.4F, 1);
    EXPECT_EQ(first->duration(), 0);
    EXPECT_EQ(first->startValue().toFloat(), 0);
    EXPECT_EQ(first->endValue().toFloat(), 1);
    // A widget holds one graphics effect, and setting another deletes the former, which would
    // leave the first animation without a target.
    EXPECT_EQ(first->targetObject(), second->targetObject());
    EXPECT_EQ(createFadeAnimation(nullptr, 250, &owner, 0, 1), nullptr);
}
