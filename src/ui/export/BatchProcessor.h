#pragma once

#include "app/Settings.h"
#include "edit/EditSettings.h"

#include <atomic>
#include <string>
#include <vector>

struct BatchItem {
    std::string path;
    /// Whether there are edits to apply. Without them the image keeps its look.
    bool edited = false;
    EditSettings edit_settings = {};
};

/// What one export does, in the order of its items.
struct BatchJob {
    std::vector<BatchItem> items;
    std::string project_name; ///< where the images come from; empty for plain files
    BatchSettings settings;
};

struct ExportFailure {
    std::string path;   ///< of the image
    std::string reason; ///< for the user
};

/// Writes images to a folder, one after the other, on a thread of its own. For the GUI thread.
class BatchProcessor {
public:
    static BatchProcessor& instance();

    /// Waits for the end of an earlier one.
    void start(BatchJob job);
    void waitUntilEnded() const { m_running.wait(true); }

    /// The image in progress is still finished.
    void requestStop() { m_stopRequested = true; }

    bool isFinished() const { return currentIndex() >= imageCount(); }
    /// Whether it ended early, because of a request.
    bool isStopped() const { return m_stopped; }
    int currentIndex() const { return m_currentIndex; }
    int imageCount() const { return static_cast<int>(m_job.items.size()); }
    /// The images that were not written, once it has ended.
    const std::vector<ExportFailure>& failures() const { return m_failures; }
    const BatchJob& job() const { return m_job; }

private:
    BatchProcessor() = default;
    void run();
    void noteFailure(const std::string& reason);

    BatchJob m_job; ///< stays as it is during a run
    std::atomic<bool> m_running = false;
    std::atomic<bool> m_stopRequested = false;
    std::atomic<bool> m_stopped = false;
    std::atomic<int> m_currentIndex = 0;
    std::vector<ExportFailure> m_failures;
};
