#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

/// Runs the steps of some work in order, on a thread of their own, again whenever their input changes. Steps
/// read the present input when they run: of the requests that come during a run, the one that begins earliest
/// serves them all.
class Sequencer {
public:
    struct Step {
        int index;
        std::function<void()> run;
    };

    /// The indices ascend. A step that throws doesn't keep the next ones from running.
    explicit Sequencer(std::vector<Step> steps)
        : m_steps(std::move(steps)) {}
    /// Waits for the step that is running.
    ~Sequencer();

    /// Runs the steps from that index on. Any thread may ask.
    void schedule(int first);

    /// No further step will start.
    void stop();
    bool isRunning() const { return m_running; }
    /// Whether another run follows the present one.
    bool isAwaited() const;

private:
    void run(int first);
    void runStep(const Step& step) const;
    std::optional<int> takeWaiting();

    const std::vector<Step> m_steps;
    std::atomic<bool> m_stopped = false;
    std::atomic<bool> m_running = false;
    mutable std::mutex m_lock; ///< guards every start and end of a run
    std::optional<int> m_waiting;
    std::thread m_thread;
};
