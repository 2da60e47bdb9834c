/*
 * Drives a star rating widget with synthetic mouse events and records each rating it announces.
 * The tests compare that record, or a picture grabbed from the widget, with what the user should
 * see.
 */
#include "ui/thumbnails/ThumbnailRatingWidget.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <gmock/gmock.h>

namespace {
struct Rating : testing::Test {
    ThumbnailRatingWidget widget{10, 5};
    std::vector<int> announced;

    Rating() {
        QObject::connect(&widget, &ThumbnailRatingWidget::ratingChanged,
                         [this](int rating) { announced.push_back(rating); });
    }
    void send(QEvent::Type type, double x) {
        QMouseEvent event(type, QPointF(x, 5), widget.mapToGlobal(QPointF(x, 5)), Qt::LeftButton,
                          Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&widget, &event);
    }
    QImage shown() { return widget.grab().toImage(); }
};
} // namespace

TEST_F(Rating, ClickSetsAndClears) {
    // No move comes before this press, so the 1 has to come from the press position alone.
    send(QEvent::MouseButtonPress, 5); // the widget came below a resting mouse
    send(QEvent::MouseMove, 32);
    send(QEvent::MouseButtonPress, 32);
    // A second press on the star already set clears the rating: 3, then 0.
    send(QEvent::MouseButtonPress, 32);
    // Set from code, this 2 must not appear among the announced ratings.
    widget.setRating(2);
    send(QEvent::MouseButtonPress, 32);
    send(QEvent::MouseMove, 76); // right of the last star
    send(QEvent::MouseButtonPress, 76);
    send(QEvent::MouseButtonDblClick, 76);
    widget.setRating(7);
    EXPECT_THAT(announced, testing::ElementsAre(1, 3, 0, 3, 3, 0));
    EXPECT_EQ(widget.minimumSize(), QSize(70, 10));
}

TEST_F(Rating, ShowsHoverUntilTheMouseLeaves) {
    widget.setRating(2);
    const QImage rated = shown();
    send(QEvent::MouseMove, 47);
    EXPECT_NE(shown(), rated);
    QEvent leave(QEvent::Leave);
    QCoreApplication::sendEvent(&widget, &leave);
    EXPECT_EQ(shown(), rated);
}
