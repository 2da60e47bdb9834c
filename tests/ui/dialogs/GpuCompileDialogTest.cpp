/*
 * Checks the row of dots in the dialog by sending its timer ten timeouts by hand, so no real
 * second has to pass.
 */
#include "ui/dialogs/GpuCompileDialog.h"

#include <QCoreApplication>
#include <gmock/gmock.h>

TEST(GpuCompileDialog, AddsADotEachSecond) {
    GpuCompileDialog dialog;
    const auto labels = dialog.findChildren<QLabel*>();
    ASSERT_EQ(labels.size(), 2);
    QLabel& dots = *labels.back();
    auto* const timer = dialog.findChild<QTimer*>();
    ASSERT_TRUE(timer && timer->isActive());
    QStringList shown = {dots.text()};
    for (int second = 1; second <= 10; ++second) {
        QTimerEvent timeout(timer->timerId());
        QCoreApplication::sendEvent(timer, &timeout);
        shown << dots.text();
    }
    // Starts empty, grows to nine dots and is empty again at the tenth timeout.
    EXPECT_EQ(shown.join(u','), QStringLiteral(",.,..,...,....,.....,......,.......,........,.........,"));
}
