/*
 * Runs numbered steps on a worker thread that lives for one stretch of work. A request made while
 * it works lowers the waiting start index instead of starting a second thread, and the worker
 * takes up that index after its present pass.
 */
#include "engine/Sequencer.h"

#include "app/Log.h"

namespace {
constexpr LogCategory category = LogCategory::Sequencer;
}

Sequencer::~Sequencer() {
    stop();
    if (m_thread.joinable())
        m_thread.join();
}

void Sequencer::stop() {
    const std::lock_guard lock(m_lock);
    m_stopped = true;
}

void Sequencer::schedule(int first) {
    const std::lock_guard lock(m_lock);
    if (m_stopped)
        return;
    if (!m_running) {
        // Joining with the lock held can't deadlock: the old thread cleared `m_running` in its
        // last use of the lock.
        if (m_thread.joinable())
            m_thread.join(); // has nothing left to do
        m_thread = std::thread(&Sequencer::run, this, first);
        m_running = true;
        Logger::log(LogLevel::DevDebug, category, "run step", first);
    } else if (first <= m_waiting.value_or(first)) {
        // With 5 waiting, 3 replaces it, but 7 is dropped because the pass from 5 includes it.
        m_waiting = first;
        Logger::log(LogLevel::DevDebug, category, "queued step", first);
    }
}

bool Sequencer::isAwaited() const {
    const std::lock_guard lock(m_lock);
    return m_waiting.has_value();
}

void Sequencer::run(int first) {
    for (std::optional<int> from = first; from; from = takeWaiting())
        for (const Step& step : m_steps)
            if (step.index >= *from && !m_stopped)
                runStep(step);
}

void Sequencer::runStep(const Step& step) const {
    try {
        step.run();
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, category, "Exception in step", step.index, error.what());
    } catch (...) {
        Logger::log(LogLevel::Error, category, "Unknown exception in step", step.index);
    }
}

std::optional<int> Sequencer::takeWaiting() {
    const std::lock_guard lock(m_lock);
    const auto waiting = std::exchange(m_waiting, std::nullopt);
    // Under the lock that `schedule` takes, so a request is either found here or starts a new
    // thread.
    m_running = waiting && !m_stopped;
    return m_running ? waiting : std::nullopt;
}
