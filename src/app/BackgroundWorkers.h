#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>

/// The threads that the program's end waits for, since they use services that end with it.
class BackgroundWorkers {
public:
    static BackgroundWorkers& instance();

    /// Runs the work on a thread of its own. What the work throws goes to the log; a thread that can't start
    /// throws here.
    void start(std::function<void()> work);

    /// False when some still work after that time.
    bool waitUntilIdle(std::chrono::milliseconds timeout);

private:
    friend class BackgroundWorkerScope;
    BackgroundWorkers() = default;

    void enter();
    void leave();

    std::mutex m_lock;
    std::condition_variable m_left;
    int m_activeCount = 0;
};

/// Counts a thread that was started otherwise as a worker.
class BackgroundWorkerScope {
public:
    BackgroundWorkerScope() { BackgroundWorkers::instance().enter(); }
    ~BackgroundWorkerScope() { BackgroundWorkers::instance().leave(); }
    BackgroundWorkerScope(const BackgroundWorkerScope&) = delete;
    BackgroundWorkerScope& operator=(const BackgroundWorkerScope&) = delete;
};
