/*
 * Checks the arithmetic that places a picture in a widget: fitting, zooming about a point,
 * animated wheel steps, limits, panning and a change of picture size. Most cases start from a
 * fitted view and compare scale, offset or visible part with values worked out beforehand.
 */
#include "ui/editor/ViewTransform.h"

#include <gtest/gtest.h>

namespace {
// Fitting comes last, as it needs both sizes.
ViewTransform fitted(cv::Size picture, QSize widget = {1500, 1000}, float ratio = 1) {
    ViewTransform view;
    view.setWidget(widget, ratio);
    view.setPicture(picture);
    view.fit();
    return view;
}

void expectPlace(const ViewTransform& view, double scale, QPointF offset) {
    EXPECT_NEAR(view.scale(), scale, 1e-6);
    EXPECT_NEAR(view.offset().x(), offset.x(), 0.01);
    EXPECT_NEAR(view.offset().y(), offset.y(), 0.01);
}
} // namespace

TEST(ViewTransform, FitsThePictureInTheMiddle) {
    expectPlace(fitted({6000, 4000}), 0.25, {0, 0});
    // The width allows a factor of 16 and the height 18, so 16 wins. The picture is then 800 high,
    // which leaves 50 above and below.
    expectPlace(fitted({100, 50}, {1600, 900}), 16, {0, 50});
    // With two device pixels per widget pixel, the target is 3000 by 2000 and the scale in device
    // pixels 0.5.
    const ViewTransform sharp = fitted({6000, 4000}, {1500, 1000}, 2);
    EXPECT_EQ(sharp.viewport(),
              (Viewport{{6000, 4000}, {0, 0, 6000, 4000}, {0, 0, 1, 1}, {3000, 2000}, 0.5}));

    // What has no size yet doesn't spoil the place for good.
    ViewTransform hidden = fitted({6000, 4000}, {0, 300});
    hidden.setWidget({1500, 1000}, 1);
    hidden.fit();
    expectPlace(hidden, 0.25, {0, 0});
}

TEST(ViewTransform, ZoomsTowardsTheCursorInSteps) {
    ViewTransform view = fitted({6000, 4000});
    // About 1.197 per notch, which leads from 0.25 to 0.2993. The first step covers three tenths
    // of that way, to 0.2648.
    const double notch = std::pow(1.0015, 120);
    EXPECT_TRUE(view.animateZoomAt(notch, {750, 500}));
    EXPECT_TRUE(view.animate());
    expectPlace(view, 0.264779, {-44.34, -29.56});
    int steps = 1;
    while (view.animate())
        ++steps;
    // Counts the last call too, the one that returns false.
    EXPECT_EQ(steps + 1, 18);
    expectPlace(view, 0.299264, {-147.79, -98.53});
    const Viewport visible = view.viewport();
    EXPECT_EQ(visible.rect, cv::Rect(493, 329, 5012, 3341));
    EXPECT_EQ(visible.deviceSize, cv::Size(1500, 1000));

    // Steps that come during the way add to its end.
    for (int i = 0; i < 3; ++i)
        view.animateZoomAt(notch, {0, 0});
    while (view.animate()) {
    }
    EXPECT_NEAR(view.scale(), 0.25 * std::pow(notch, 4), 1e-6);
    // The scale stops at 10, and a further zoom in reports that nothing changed.
    EXPECT_TRUE(view.zoomAt(1000, {0, 0}));
    EXPECT_EQ(view.scale(), 10);
    EXPECT_FALSE(view.zoomAt(2, {0, 0}));
    EXPECT_FALSE(view.animateZoomAt(2, {0, 0}));
}

TEST(ViewTransform, TheWheelLeadsBackToTheWholePicture) {
    // Fitted, one is smaller than the wheel's usual limit and the other larger.
    for (const auto& [picture, factor] : {std::pair(cv::Size(6000, 4000), 0.5), {cv::Size(30, 20), 2.0}}) {
        // The scales are 0.075 and 15, the latter beyond the usual limit of 10. Zooming past the
        // whole picture is refused, and the way back ends exactly on it: 15 goes to 7.5, and times
        // 4 is held at 15.
        ViewTransform view = fitted(picture, {450, 300});
        const double whole = view.scale();
        EXPECT_FALSE(view.zoomAt(factor, {0, 0}));
        EXPECT_TRUE(view.zoomAt(1 / factor, {0, 0}));
        EXPECT_TRUE(view.animateZoomAt(factor * factor, {0, 0}));
        while (view.animate()) {
        }
        EXPECT_DOUBLE_EQ(view.scale(), whole);
    }
}

TEST(ViewTransform, TellsNothingOfAPictureOutOfSight) {
    ViewTransform view = fitted({6000, 4000});
    // Moves the picture past the right edge of the 1500 wide widget.
    view.pan({5000, 0});
    EXPECT_TRUE(view.viewport().rect.empty());
    EXPECT_TRUE(view.viewport().deviceSize.empty());
}

TEST(ViewTransform, ASharperVersionOfThePictureStaysInPlace) {
    ViewTransform view = fitted({3000, 2000});
    view.zoomAt(2, {100, 100});
    const QRectF before = view.placeOf({0, 0, 3000, 2000});
    // Same proportions at twice the size: the scale halves from 1 to 0.5 and the place stays.
    view.setPicture({6000, 4000});
    EXPECT_EQ(view.placeOf({0, 0, 6000, 4000}), before);
    // Another crop is another picture.
    view.setPicture({3000, 4000});
    // Other proportions keep the scale of 0.5, so 3000 pixels take 1500 instead of 3000.
    EXPECT_EQ(view.placeOf({0, 0, 3000, 4000}).width(), before.width() / 2);
}
