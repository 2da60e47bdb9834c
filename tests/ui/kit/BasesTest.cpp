/*
 * Checks the pixel positions of the layout shared by screens, and that a messenger's label goes
 * back to its resting text.
 */
#include "ui/ActionMessenger.h"
#include "ui/kit/BaseLayoutWorkspace.h"
#include "ui/kit/BaseStatusBar.h"
#include "ui/kit/BaseToolbar.h"

#include <QTest>
#include <gtest/gtest.h>

TEST(Bases, GiveEveryScreenTheSameFrame) {
    struct Screen : BaseLayoutWorkspace {
        Screen() {
            topSection->addWidget(toolbar);
            leftColumn->addWidget(left);
            centerColumn->addWidget(client);
            centerColumn->addWidget(bar);
            client->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
            left->setFixedWidth(250);
        }
        BaseToolbar* const toolbar = new BaseToolbar;
        QWidget* const left = new QWidget;
        QWidget* const client = new QWidget;
        BaseStatusBar* const bar = new BaseStatusBar;
    } screen;
    screen.resize(1200, 600);
    screen.show();
    EXPECT_EQ(screen.toolbar->geometry(), QRect(0, 0, 1200, 60));
    // Gaps of 6 pixels give 60 + 6 = 66 from the top and 6 + 250 + 6 = 262 for the client's left
    // edge.
    EXPECT_EQ(screen.left->geometry(), QRect(6, 66, 250, 534));
    EXPECT_EQ(screen.client->geometry().topLeft(), QPoint(262, 66));
    // bottom() is the last row inside the bar, so 593 leaves 6 of the 600 rows free below it.
    EXPECT_EQ(screen.bar->geometry().bottom(), 593);
    const auto* const close = screen.bar->findChild<IconButton*>();
    EXPECT_EQ(screen.bar->width() - close->geometry().right() - 1, 10);
}

TEST(ActionMessenger, RestsAfterItsMessage) {
    ActionMessenger messenger(nullptr, 1, 20, 1, QStringLiteral("Rest"));
    const auto* const label = messenger.findChild<QLabel*>();
    const auto shows = [&](const char* text) {
        return QTest::qWaitFor([=] { return label->text() == QLatin1String(text); });
    };
    messenger.showMessage(QStringLiteral("First"));
    messenger.showMessage(QStringLiteral("Second"));
    // qWaitFor() keeps events running, so timers can fire. The second message has to replace the
    // first, and the resting text must return without another call.
    EXPECT_TRUE(shows("Second"));
    EXPECT_TRUE(shows("Rest"));
}
