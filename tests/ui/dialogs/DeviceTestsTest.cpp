/*
 * Runs the benchmark and the stress test on the real rendering path with small plans, and reads
 * the results from the dialogs' tables. The helpers find buttons and labels by their exact text
 * and wait while events are processed, since the dialogs do their work in the background. Taking
 * the host away makes rendering fail, which shows how errors are reported.
 */
#include "support/FilmTest.h"
#include "ui/dialogs/BenchmarkDialog.h"
#include "ui/dialogs/StressTestDialog.h"

#include "app/AppRuntime.h"

#include <QTest>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
using DeviceTests = FilmTest;

void click(const QWidget& dialog, const char* caption) {
    for (auto* button : dialog.findChildren<QPushButton*>())
        if (button->text() == QLatin1String(caption))
            return button->click();
    ADD_FAILURE() << "no button " << caption;
}

bool waitForStatus(const QWidget& dialog, const char* status) {
    return QTest::qWaitFor(
        [&] {
            const auto labels = dialog.findChildren<QLabel*>();
            return std::ranges::any_of(
                labels, [&](const QLabel* label) { return label->text() == QLatin1String(status); });
        },
        60'000);
}

// Each cell of the row needs an item, as item() returns null for an empty one.
std::vector<std::string> rowOf(const QWidget& dialog, int row) {
    const auto* const table = dialog.findChild<QTableWidget*>();
    std::vector<std::string> cells;
    for (int column = 0; column < table->columnCount(); ++column)
        cells.push_back(table->item(row, column)->text().toStdString());
    return cells;
}

const auto aNumber = testing::MatchesRegex("[0-9]+");
} // namespace

TEST_F(DeviceTests, TheBenchmarkMeasuresEachSize) {
    BenchmarkDialog dialog(nullptr, {{{100, 80}, {1200, 1000}}, 2});
    dialog.show();
    click(dialog, "Start");
    ASSERT_TRUE(waitForStatus(dialog, "Done"));
    // The second column is the size in megapixels with one decimal: 100 x 80 is 0.008 and shows
    // 0.0, 1200 x 1000 shows 1.2.
    EXPECT_THAT(rowOf(dialog, 0), ElementsAre("100 x 80", "0.0", "2 / 2", aNumber, aNumber, aNumber));
    EXPECT_THAT(rowOf(dialog, 1), ElementsAre("1200 x 1000", "1.2", "2 / 2", aNumber, aNumber, aNumber));

    // What isn't rendered takes no time, but doesn't count as fast.
    setHost(nullptr);
    click(dialog, "Start");
    ASSERT_TRUE(waitForStatus(dialog, "Done"));
    // Called by hand to bring the host back, since GoogleTest runs it only once, before the first
    // test of the suite.
    SetUpTestSuite();
    EXPECT_THAT(rowOf(dialog, 0),
                ElementsAre("100 x 80", "0.0", "ERROR", "A GPU operation error has occurred.", "", ""));
}

TEST_F(DeviceTests, ClosingWaitsForThePassesInProgress) {
    // So many passes can't be over after 300 ms, so Close meets a run in progress.
    BenchmarkDialog dialog(nullptr, {{{1000, 1000}}, 100'000});
    dialog.show();
    click(dialog, "Start");
    QTest::qWait(300);
    click(dialog, "Close");
    EXPECT_FALSE(dialog.isVisible());
    EXPECT_FALSE(AppRuntime::instance().setQuietErrors(false));
    dialog.show();
    EXPECT_TRUE(waitForStatus(dialog, "Running benchmark..."));
    click(dialog, "Start");
    click(dialog, "Stop");
    EXPECT_TRUE(waitForStatus(dialog, "Cancelled"));
}

TEST_F(DeviceTests, TheStressTestLoadsTheDeviceFromAllThreads) {
    const StressTestPlan plan;
    const auto sides = [&](int threads) {
        std::vector<int> all;
        for (int thread = 0; thread < threads; ++thread)
            all.push_back(StressTestDialog::sideOf(thread, threads, plan));
        return all;
    };
    EXPECT_THAT(sides(1), ElementsAre(2048));
    EXPECT_THAT(sides(2), ElementsAre(512, 6144));
    EXPECT_THAT(sides(5), ElementsAre(512, 1280, 2048, 4096, 6144));
    // The expected sides rise evenly from 512 to 2048 over the first half of the threads and on to
    // 6144 over the second, rounded to multiples of 64. Thread 1 of 8 gets 512 + 1536 * 2 / 7,
    // about 951, which becomes 960.
    EXPECT_THAT(sides(8), ElementsAre(512, 960, 1408, 1856, 2624, 3776, 4992, 6144));

    StressTestDialog dialog(nullptr, {{3}, 3, {1}, 64, 128, 256});
    dialog.show();
    click(dialog, "Start");
    // stoi() throws on text without a number, so the counts have to be filled in as soon as Start
    // returns.
    ASSERT_TRUE(QTest::qWaitFor([&] { return std::stoi(rowOf(dialog, 2)[2]) > 1; }, 60'000));
    click(dialog, "Stop");
    ASSERT_TRUE(waitForStatus(dialog, "Done"));
    EXPECT_THAT(rowOf(dialog, 0), ElementsAre("0", "64 x 64", aNumber, "0", aNumber, aNumber, aNumber));
    EXPECT_THAT(rowOf(dialog, 2), ElementsAre("2", "256 x 256", aNumber, "0", aNumber, aNumber, aNumber));

    setHost(nullptr);
    click(dialog, "Start");
    ASSERT_TRUE(QTest::qWaitFor([&] { return std::stoi(rowOf(dialog, 1)[3]) > 0; }, 60'000));
    // Closed before the host is back, as a thread still at work could otherwise render and spoil
    // the expected count of 0.
    dialog.close();
    SetUpTestSuite();
    EXPECT_THAT(rowOf(dialog, 1), ElementsAre("1", "128 x 128", "0", aNumber, "", "", ""));
}
