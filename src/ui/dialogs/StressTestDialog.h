#pragma once

#include "ui/dialogs/DeviceTestDialog.h"

#include <limits>
#include <memory>

struct StressTestPlan {
    std::vector<int> threads = {1, 2, 5, 8, 12, 16, 20, 30};
    int chosenThreads = 5;
    std::vector<int> minutes = {1, 5, 10, 15, 20};
    /// The sides of the smallest, the middle and the largest picture.
    int smallest = 512, middle = 2048, largest = 6144;
};

/// Loads a GPU with several threads at once, each with pictures of its own size, for a while.
class StressTestDialog : public DeviceTestDialog {
    Q_OBJECT

public:
    explicit StressTestDialog(QWidget* parent = nullptr, StressTestPlan plan = {});
    ~StressTestDialog() override { endWork(); }

    /// Of the pictures of one of so many threads.
    static int sideOf(int thread, int threads, const StressTestPlan& plan);

protected:
    void begin(std::uint64_t device) override;
    void showResults() override;
    bool isOver() const override;
    QString progress() const override;

private:
    /// Written by its thread alone.
    struct Stats {
        int side = 0;
        std::atomic<int> completed = 0;
        std::atomic<int> errors = 0;
        std::atomic<std::int64_t> totalMs = 0;
        std::atomic<std::int64_t> minMs = std::numeric_limits<std::int64_t>::max();
        std::atomic<std::int64_t> maxMs = 0;
    };
    void run(std::uint64_t device, Stats& stats) const;
    int elapsedSeconds() const;

    const StressTestPlan m_plan;
    ComboBox* const m_threads = new ComboBox;
    ComboBox* const m_duration = new ComboBox;
    QLabel* const m_summary = new QLabel;
    std::vector<std::unique_ptr<Stats>> m_stats;
    std::chrono::steady_clock::time_point m_started;
};
