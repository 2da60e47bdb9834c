#include "app/BackgroundWorkers.h"

#include "app/Log.h"

#include <memory>
#include <thread>

BackgroundWorkers& BackgroundWorkers::instance() {
    // Never destroyed: workers that the program's end no longer waits for still leave.
    static auto& workers = *new BackgroundWorkers;
    return workers;
}

void BackgroundWorkers::start(std::function<void()> work) {
    // Counted from here on, so that no end of the program falls between this and the thread's start.
    auto scope = std::make_unique<BackgroundWorkerScope>();
    std::thread([scope = std::move(scope), work = std::move(work)]() mutable {
        try {
            work();
        } catch (const std::exception& error) {
            Logger::log(LogLevel::Error, LogCategory::App, "Background work failed:", error.what());
        }
        work = nullptr; // what it holds may need the services too
        scope.reset();
    }).detach();
}

bool BackgroundWorkers::waitUntilIdle(std::chrono::milliseconds timeout) {
    std::unique_lock lock(m_lock);
    if (m_activeCount == 0)
        return true;
    Logger::log(LogLevel::Info, LogCategory::App, "Shutdown: waiting for", m_activeCount,
                "background worker(s)");
    if (m_left.wait_for(lock, timeout, [this] { return m_activeCount == 0; }))
        return true;
    Logger::log(LogLevel::Error, LogCategory::App,
                "Shutdown: background worker(s) still running after drain timeout:", m_activeCount);
    return false;
}

void BackgroundWorkers::enter() {
    const std::lock_guard lock(m_lock);
    ++m_activeCount;
}

void BackgroundWorkers::leave() {
    const std::lock_guard lock(m_lock);
    --m_activeCount;
    m_left.notify_all();
}
