/*
 * Times film passes for each planned picture size on a worker thread and shows the means in the
 * table. begin() sizes the results and starts run(), which walks the sizes and has measure() do
 * the uncached passes, then the cached ones. The worker adds its sums to m_results under m_lock,
 * and showResults() reads them under the same lock, so the rows fill while the test runs.
 */
#include "ui/dialogs/BenchmarkDialog.h"

#include "app/Log.h"
#include "app/Stopwatch.h"
#include "engine/OrvitoneProcessor.h"
#include "states/Profiles.h"

BenchmarkDialog::BenchmarkDialog(QWidget* parent, BenchmarkPlan plan)
    : DeviceTestDialog({tr("GPU Benchmark"),
                        tr("Running benchmark..."),
                        tr("Stopping (waiting for current job to finish)..."),
                        {tr("Size"), tr("Megapixels"), tr("Runs"), tr("Full uncached (ms)"),
                         tr("Proc uncached (ms)"), tr("Cached (ms)")}},
                       {800, 600}, 200, parent)
    , m_plan(std::move(plan)) {}

void BenchmarkDialog::begin(std::uint64_t device) {
    {
        const std::lock_guard lock(m_lock);
        m_results.assign(m_plan.sizes.size(), {});
        // One past the last row, so table->item() in showResults() gives null and nothing scrolls
        // until measure() sets a real index.
        m_current = m_results.size(); // none
        m_cached = false;
    }
    table->setRowCount(static_cast<int>(m_plan.sizes.size()));
    if (device != orvitone::device::none)
        startWorker([this, device] { run(device); });
}

void BenchmarkDialog::run(std::uint64_t device) {
    // The try is inside the loop, so a size that fails keeps its message and the next one is still
    // measured. An exception in the uncached passes skips the cached ones of that size.
    for (std::size_t i = 0; i < m_plan.sizes.size(); ++i)
        try {
            for (const bool cached : {false, true})
                measure(device, i, cached);
        } catch (const std::exception& error) {
            const QSize size = m_plan.sizes[i];
            Logger::log(LogLevel::Error, LogCategory::Benchmark, "Failed at", size.width(), "x",
                        size.height(), error.what());
            const std::lock_guard lock(m_lock);
            m_results[i].error = QString::fromUtf8(error.what());
        }
}

void BenchmarkDialog::measure(std::uint64_t device, std::size_t index, bool cached) {
    {
        const std::lock_guard lock(m_lock);
        m_current = index;
        m_cached = cached;
    }
    const orvitone::State state = orvitone::makeDefaultState();
    const cv::Mat picture = makePicture(m_plan.sizes[index]);
    const orvitone::LentQueue queue = lendQueue(device);
    std::unique_ptr<OrvitoneProcessor> processor;
    for (int run = 0; run < m_plan.runs && !isStopRequested(); ++run) {
        // This watch starts before the processor is made, so fullUncachedMs covers its
        // construction as well as the pass that procUncachedMs holds.
        const Stopwatch time("benchmark", true);
        if (!cached || !processor) {
            // Frees the old processor first: make_unique builds the new one before the assignment
            // would release the old, and both would be held at once.
            processor.reset();
            processor = std::make_unique<OrvitoneProcessor>(picture, queue);
        }
        const std::int64_t pass = timeFilmPass(*processor, state);
        const std::lock_guard lock(m_lock);
        Result& result = m_results[index];
        if (cached) {
            ++result.cachedRuns;
            result.cachedMs += pass;
        } else {
            ++result.uncachedRuns;
            result.fullUncachedMs += time.elapsedMs();
            result.procUncachedMs += pass;
        }
    }
}

void BenchmarkDialog::showResults() {
    const std::lock_guard lock(m_lock);
    for (int row = 0; row < table->rowCount(); ++row)
        showResult(row, m_results[static_cast<std::size_t>(row)]);
    if (const QTableWidgetItem* const current = table->item(static_cast<int>(m_current), 0))
        table->scrollToItem(current);
}

void BenchmarkDialog::showResult(int row, const Result& result) {
    const QSize size = m_plan.sizes[static_cast<std::size_t>(row)];
    const bool isCurrent = static_cast<std::size_t>(row) == m_current;
    // Whole milliseconds, cut off: 1003 over 5 runs gives 200. No runs give an empty cell instead
    // of a division by zero.
    const auto mean = [](std::int64_t sum, int runs) {
        return runs > 0 ? QString::number(sum / runs) : QString();
    };
    setText(row, 0, QStringLiteral("%1 x %2").arg(size.width()).arg(size.height()));
    setNumber(row, 1, QString::number(size.width() * size.height() / 1e6, 'f', 1));
    if (!result.error.isEmpty()) {
        setText(row, 2, tr("ERROR"));
        setText(row, 3, result.error);
        setText(row, 4, {});
        setText(row, 5, {});
    } else if (result.uncachedRuns > 0) {
        // Three uncached passes of five read 3 / 5. The larger count is taken so that the first
        // cached pass doesn't set it back to 1.
        setText(
            row, 2,
            QStringLiteral("%1 / %2").arg(std::max(result.uncachedRuns, result.cachedRuns)).arg(m_plan.runs));
        setNumber(row, 3, mean(result.fullUncachedMs, result.uncachedRuns));
        setNumber(row, 4, mean(result.procUncachedMs, result.uncachedRuns));
        const bool waits = isCurrent && m_cached && result.cachedRuns == 0;
        setNumber(row, 5, waits ? QStringLiteral("...") : mean(result.cachedMs, result.cachedRuns));
    } else {
        const bool runs = isCurrent && !isStopRequested();
        setText(row, 2, runs ? QStringLiteral("...") : QString());
        setText(row, 3, runs ? tr("running") : QString());
        setText(row, 4, {});
        setText(row, 5, {});
    }
}
