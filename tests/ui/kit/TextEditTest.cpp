/*
 * Checks a text field that stays read-only until a click opens it and that reports arrow steps and
 * finished edits through two signals. The fixture sends focus, mouse and key events straight to
 * the field, which is not shown, and counts both signals with spies. The border property is read
 * as the outward sign of whether the field is being edited.
 */
#include "ui/kit/TextEdit.h"

#include <QApplication>
#include <QDoubleValidator>
#include <QKeyEvent>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace {
struct TextEditTest : testing::Test {
    TextEdit field;
    QSignalSpy stepped{&field, &TextEdit::textEditedByArrowKeys};
    QSignalSpy committed{&field, &TextEdit::textEditedByEnterKey};

    void click() {
        // Focus comes before the mouse events, as Qt hands it over on the press of a real click.
        QFocusEvent focus(QEvent::FocusIn, Qt::MouseFocusReason);
        QApplication::sendEvent(&field, &focus);
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, QPointF(3, 3), field.mapToGlobal(QPointF(3, 3)), Qt::LeftButton,
                              Qt::LeftButton, Qt::NoModifier);
            QApplication::sendEvent(&field, &event);
        }
    }
    void press(int key) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
        QApplication::sendEvent(&field, &event);
    }
    QString border() { return field.property("border").toString(); }
};
} // namespace

TEST_F(TextEditTest, ClickOpensAndLeavingCommits) {
    EXPECT_TRUE(field.isReadOnly());
    click();
    EXPECT_FALSE(field.isReadOnly());
    EXPECT_EQ(border(), QStringLiteral("active"));
    field.deactivate();
    // Closing by deactivate() drops the commit; losing the focus, as below, sends the same signal
    // as the Enter key.
    EXPECT_TRUE(committed.isEmpty());
    click();
    QFocusEvent leave(QEvent::FocusOut, Qt::TabFocusReason);
    QApplication::sendEvent(&field, &leave);
    EXPECT_EQ(committed.size(), 1);
    EXPECT_TRUE(field.isReadOnly());
    EXPECT_EQ(border(), QStringLiteral("inactive"));
}

TEST_F(TextEditTest, ArrowKeysStepWithinTheRange) {
    field.setValidator(new QDoubleValidator(0, 1, 2, &field));
    field.setText(QStringLiteral("1.00"));
    press(Qt::Key_Down);
    EXPECT_TRUE(stepped.isEmpty()) << "a field that isn't being edited keeps its value";
    click();
    // At the validator's upper bound of 1 the text stays, but the step is still announced: Up and
    // Down make two signals. Down takes off 0.1 and keeps two decimals.
    press(Qt::Key_Up);
    EXPECT_EQ(field.text(), QStringLiteral("1.00"));
    press(Qt::Key_Down);
    EXPECT_EQ(field.text(), QStringLiteral("0.90"));
    EXPECT_EQ(stepped.size(), 2);
}
