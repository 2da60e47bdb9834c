/*
 * Drags resizers with synthetic mouse events to check how panel sizes are bounded, and compares
 * the colour readout with known Lab values. Widgets are never shown, as events go to them
 * directly.
 */
#include "ui/editor/PanelResizer.h"
#include "ui/editor/PixelInfoBar.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QSignalSpy>
#include <gmock/gmock.h>

namespace {
// Only the global position is filled in, so the outcome can't depend on where the bar itself lies.
void drag(QWidget& bar, QPoint from, QPoint to, Qt::MouseButton button = Qt::LeftButton) {
    const auto send = [&](QEvent::Type type, QPoint place) {
        QMouseEvent event(type, {}, QPointF(place), button, button, Qt::NoModifier);
        QCoreApplication::sendEvent(&bar, &event);
    };
    send(QEvent::MouseButtonPress, from);
    send(QEvent::MouseMove, to);
    send(QEvent::MouseButtonRelease, to);
}
} // namespace

TEST(PanelResizer, KeepsThePanelWithinItsLimits) {
    QWidget window;
    window.resize(1000, 600);
    QWidget strip(&window);
    strip.setFixedHeight(150);
    PanelResizer height(&strip, 117, 200, &window);
    QSignalSpy finished(&height, &PanelResizer::resizeFinished);
    // Another button must neither resize nor report an end.
    drag(height, {0, 500}, {0, 400}, Qt::RightButton);
    EXPECT_EQ(strip.height(), 150);
    EXPECT_TRUE(finished.isEmpty());
    // Up by 100 would give 250, so the upper limit of 200 holds. Down by 200 then stops at 117.
    drag(height, {0, 500}, {0, 400});
    EXPECT_EQ(strip.height(), 200);
    drag(height, {0, 400}, {0, 600});
    EXPECT_EQ(strip.height(), 117);
    EXPECT_EQ(finished.last().front().toInt(), 117);

    QWidget inspector(&window);
    inspector.setFixedWidth(400);
    VerticalPanelResizer width(&inspector, 340, 800, 0.75, &window);
    // 400 plus 500 would be 900, but three quarters of the window's 1000 allow 750.
    drag(width, {400, 0}, {900, 0});
    EXPECT_EQ(inspector.width(), 750);
    // Three quarters of 400 are 300, less than the minimum of 340, which wins.
    window.resize(400, 600);
    width.applyLimits();
    EXPECT_EQ(inspector.width(), 340);
}

TEST(PixelInfoBar, TellsLightnessAndColour) {
    const struct {
        std::array<int, 3> rgb, lab;
    } cases[] = {{{255, 255, 255}, {100, 0, 0}}, {{0, 0, 0}, {0, 0, 0}},       {{128, 128, 128}, {54, 0, 0}},
                 {{255, 0, 0}, {54, 81, 70}},    {{0, 255, 0}, {88, -79, 81}}, {{0, 0, 255}, {30, 68, -112}}};
    for (const auto& [rgb, lab] : cases)
        EXPECT_EQ(labOfSrgb(rgb[0], rgb[1], rgb[2]), lab);
}
