/*
 * Drives a slider and the number beside it with hand-made mouse events and checks which values are
 * published and which are only shown. The fixture notes each valueAction as the value at that
 * moment and the undo flag, so a test can compare the whole sequence. Event times come from the
 * test and not from a clock, which makes quick second presses repeatable.
 */
#include "ui/kit/SliderTextInput.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <gmock/gmock.h>

namespace {
struct SliderTest : testing::Test {
    SliderTextInput input{QStringLiteral("Contrast")};
    // Must be declared after input, because members are initialised in this order and both
    // references point into it.
    Slider& slider = *input.findChild<Slider*>();
    QLabel& text = *input.findChildren<QLabel*>().back();
    std::vector<std::pair<float, bool>> published;

    SliderTest() {
        slider.setMinimumWidth(210);
        slider.resize(210, 10);
        QObject::connect(&input, &SliderTextInput::valueAction, [this](bool changed, bool saveForUndo) {
            EXPECT_TRUE(changed);
            published.emplace_back(input.value(), saveForUndo);
        });
    }
    void send(QEvent::Type type, double x, quint64 time) {
        QMouseEvent event(type, QPointF(x, 5), QPointF(x, 5), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
        event.setTimestamp(time);
        QCoreApplication::sendEvent(&slider, &event);
    }
    void click(double x, quint64 time) {
        send(QEvent::MouseButtonPress, x, time);
        send(QEvent::MouseButtonRelease, x, time);
    }
};
using Published = std::pair<float, bool>;
} // namespace

TEST_F(SliderTest, FollowsTheMouseWithinItsRange) {
    // The event claims a held left button, so the slider has to go by the press it has seen
    // itself.
    send(QEvent::MouseMove, 50, 0); // no button was pressed
    send(QEvent::MouseButtonPress, 105, 100);
    send(QEvent::MouseMove, 2, 900);
    send(QEvent::MouseMove, 300, 901);
    send(QEvent::MouseButtonRelease, 300, 902);
    send(QEvent::MouseMove, 105, 903);
    EXPECT_THAT(published,
                testing::ElementsAre(Published{50, false}, Published{0, false}, Published{100, false}));
    EXPECT_EQ(text.text(), QStringLiteral("100.00"));
}

TEST_F(SliderTest, QuickSecondPressBringsTheDefaultBack) {
    click(5, 1000);
    click(5, 1350);
    EXPECT_EQ(input.value(), 0);
    // 350 ms after the first press counted as a new click; 250 ms after the second brings the
    // default 50, marked for undo. The release at x 5 must not pull it back to 0.
    click(5, 1600);
    EXPECT_THAT(published, testing::ElementsAre(Published{0, false}, Published{50, true}));
}

TEST_F(SliderTest, KeepsSilentAboutItsOwnersValues) {
    EXPECT_EQ(text.text(), QStringLiteral("0.00"));
    input.setRange(-10, 10, 2, 0);
    input.setValue(15);
    EXPECT_EQ(input.value(), 10);
    // The value stops at the end of the range, while the text keeps the number the owner gave.
    EXPECT_EQ(text.text(), QStringLiteral("15.00"));
    input.setIntegerMode(true);
    input.setValue(-2.5F);
    EXPECT_EQ(text.text(), QStringLiteral("-3"));
    EXPECT_TRUE(published.empty());
}

TEST_F(SliderTest, StandsAtItsStartWithoutARange) {
    input.setRange(3, 3, 3, 3);
    click(105, 1000);
    EXPECT_EQ(input.value(), 3);
    EXPECT_LT(slider.findChild<IconWidget*>()->x(), 0);
    input.setRange(0, 1, 0.5F, 0);
    // The minimum of 210 has to go first or the resize would stop there. At 8 pixels no travel is
    // left to divide by.
    slider.setMinimumWidth(0);
    slider.resize(8, 10);
    click(5, 2000);
    EXPECT_EQ(input.value(), 0);
}

TEST_F(SliderTest, TakesTheOwnersValueAsKnown) {
    click(205, 1000);
    input.setValue(20); // an undo
    // Compared with the last published 100 this click would look like no change and be lost; it
    // has to be compared with the owner's 20.
    click(205, 2000);
    EXPECT_THAT(published, testing::ElementsAre(Published{100, false}, Published{100, false}));
    input.setRange(0, 10, 5, 0);
    EXPECT_EQ(text.text(), QStringLiteral("100.00"));
}
