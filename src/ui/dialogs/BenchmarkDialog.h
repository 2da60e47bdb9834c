#pragma once

#include "ui/dialogs/DeviceTestDialog.h"

#include <mutex>

struct BenchmarkPlan {
    std::vector<QSize> sizes = {{500, 500},   {512, 512},   {1000, 1000}, {1024, 1024}, {2000, 2000},
                                {2048, 2048}, {3000, 3000}, {4000, 3000}, {4096, 3072}, {5000, 4000},
                                {4096, 4096}, {6000, 4000}, {6000, 6000}, {8000, 5000}, {8192, 5120}};
    int runs = 5; ///< of each kind
};

/// Measures the film look at many sizes: first with everything made anew for each pass, then on one picture
/// that stays on the device.
class BenchmarkDialog : public DeviceTestDialog {
    Q_OBJECT

public:
    explicit BenchmarkDialog(QWidget* parent = nullptr, BenchmarkPlan plan = {});
    ~BenchmarkDialog() override { endWork(); }

protected:
    void begin(std::uint64_t device) override;
    void showResults() override;
    QString ending() const override { return isStopRequested() ? tr("Cancelled") : tr("Done"); }

private:
    /// Sums of milliseconds.
    struct Result {
        int uncachedRuns = 0;
        std::int64_t fullUncachedMs = 0; ///< with the way of the picture to the device
        std::int64_t procUncachedMs = 0;
        int cachedRuns = 0;
        std::int64_t cachedMs = 0;
        QString error;
    };

    void run(std::uint64_t device);
    void measure(std::uint64_t device, std::size_t index, bool cached);
    void showResult(int row, const Result& result);

    const BenchmarkPlan m_plan;
    std::mutex m_lock; ///< guards what follows
    std::vector<Result> m_results;
    std::size_t m_current = 0;
    bool m_cached = false;
};
