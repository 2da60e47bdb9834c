/*
 * Renders the same film pass over and over on several threads and shows counts and times for each.
 * When a test begins, each thread gets a Stats entry and a table row with its own index; its
 * worker writes the entry while showResults reads it. The values are atomic, so the table can be
 * filled while the workers run. Workers go on until a stop is requested, and isOver tells when the
 * chosen time has passed.
 */
#include "ui/dialogs/StressTestDialog.h"

#include "app/Log.h"
#include "app/Stopwatch.h"
#include "engine/OrvitoneProcessor.h"
#include "states/Profiles.h"

StressTestDialog::StressTestDialog(QWidget* parent, StressTestPlan plan)
    : DeviceTestDialog({tr("GPU Stress Test"),
                        tr("Running stress test..."),
                        tr("Stopping (waiting for active jobs to finish)..."),
                        {tr("Thread"), tr("Image Size"), tr("Completed"), tr("Errors"), tr("Min (ms)"),
                         tr("Avg (ms)"), tr("Max (ms)")}},
                       {750, 550}, 500, parent)
    , m_plan(std::move(plan)) {
    auto* const row = new QHBoxLayout;
    addInput(row, tr("Threads:"), m_threads);
    row->addSpacing(16);
    addInput(row, tr("Duration:"), m_duration);
    row->addStretch();
    inputs->addLayout(row);
    footer->addWidget(m_summary);

    for (const int threads : m_plan.threads)
        m_threads->addItem(QString::number(threads), threads);
    // The chosen count has to be one of those listed; otherwise findData gives -1 and no entry is
    // selected.
    m_threads->setCurrentIndex(m_threads->findData(m_plan.chosenThreads));
    // The entry shows minutes but holds seconds, which isOver and progress rely on.
    for (const int minutes : m_plan.minutes)
        m_duration->addItem(tr("%1 min").arg(minutes), minutes * 60);
}

// Spreads the sides from the smallest to the largest, with the middle one halfway, in steps of 64.
// With the default plan and 5 threads, thread 1 has place -0.5 and a reach of 1536, so 2048 - 768
// = 1280; the five sides are 512, 1280, 2048, 4096 and 6144. A single thread takes the middle,
// which also avoids a division by zero.
int StressTestDialog::sideOf(int thread, int threads, const StressTestPlan& plan) {
    if (threads == 1)
        return plan.middle;
    const double place = 2.0 * thread / (threads - 1) - 1;
    const int reach = place <= 0 ? plan.middle - plan.smallest : plan.largest - plan.middle;
    constexpr int step = 64;
    return std::max(plan.smallest, (plan.middle + static_cast<int>(place * reach) + step / 2) / step * step);
}

void StressTestDialog::begin(std::uint64_t device) {
    const int threads = m_threads->currentData().toInt();
    m_started = std::chrono::steady_clock::now();
    // Destroys the entries of the last test, so none of its workers may still be running.
    m_stats.clear();
    table->setRowCount(threads);
    for (int thread = 0; thread < threads; ++thread) {
        Stats& stats = *m_stats.emplace_back(std::make_unique<Stats>());
        stats.side = sideOf(thread, threads, m_plan);
    }
    // Workers start only when all entries exist, as they look theirs up in m_stats, which must not
    // grow meanwhile. Without a device the rows stay at zero.
    if (device != orvitone::device::none)
        for (int thread = 0; thread < threads; ++thread)
            startWorker([this, device, thread] { run(device, *m_stats[static_cast<std::size_t>(thread)]); });
}

void StressTestDialog::run(std::uint64_t device, Stats& stats) const {
    const orvitone::State state = orvitone::makeDefaultState();
    const cv::Mat picture = makePicture({stats.side, stats.side});
    while (!isStopRequested())
        try {
            const orvitone::LentQueue queue = lendQueue(device);
            // Starts once the queue is there, so waiting for one doesn't count as render time.
            const Stopwatch time("stress", true);
            OrvitoneProcessor processor(picture, queue);
            timeFilmPass(processor, state);
            const std::int64_t ms = time.elapsedMs();
            stats.totalMs += ms;
            stats.minMs = std::min<std::int64_t>(stats.minMs, ms);
            stats.maxMs = std::max<std::int64_t>(stats.maxMs, ms);
            // Counted last: whoever reads a count above zero finds a real time in minMs, not its
            // huge starting value.
            ++stats.completed;
        } catch (const std::exception& error) {
            Logger::log(LogLevel::DevDebug, LogCategory::Stress, "Side", stats.side, error.what());
            // A failed render is counted and the loop goes on, so one error doesn't end the
            // thread's load.
            ++stats.errors;
        }
}

int StressTestDialog::elapsedSeconds() const {
    return static_cast<int>(
        std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now() - m_started)
            .count());
}

bool StressTestDialog::isOver() const {
    return elapsedSeconds() >= m_duration->currentData().toInt();
}

QString StressTestDialog::progress() const {
    const int remaining = m_duration->currentData().toInt() - elapsedSeconds();
    // The seconds are padded to two digits: 65 seconds remaining give "1:05".
    return tr("Running... %1:%2 remaining").arg(remaining / 60).arg(remaining % 60, 2, 10, QLatin1Char('0'));
}

void StressTestDialog::showResults() {
    int renders = 0, errors = 0;
    for (int row = 0; row < table->rowCount(); ++row) {
        const Stats& stats = *m_stats[static_cast<std::size_t>(row)];
        const int completed = stats.completed;
        renders += completed;
        errors += stats.errors;
        // Leaves the cell empty until a render has completed, as there is no time to show yet.
        const auto time = [&](std::int64_t ms) { return completed > 0 ? QString::number(ms) : QString(); };
        setText(row, 0, QString::number(row));
        setText(row, 1, QStringLiteral("%1 x %1").arg(stats.side));
        setNumber(row, 2, QString::number(completed));
        setNumber(row, 3, QString::number(stats.errors));
        setNumber(row, 4, time(stats.minMs));
        setNumber(row, 5, time(stats.totalMs / std::max(completed, 1)));
        setNumber(row, 6, time(stats.maxMs));
    }
    const int elapsed = elapsedSeconds();
    m_summary->setText(tr("Total: %1 renders  |  Errors: %2  |  %3 renders/sec  |  %4 sec elapsed")
                           .arg(renders)
                           .arg(errors)
                           .arg(elapsed > 0 ? static_cast<double>(renders) / elapsed : 0, 0, 'f', 1)
                           .arg(elapsed));
}
