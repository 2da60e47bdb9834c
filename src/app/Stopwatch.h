/*
 * Measures from construction on a steady clock, which changes of the system time don't disturb.
 * The destructor stops the watch unless stop has run before, so the time isn't printed twice.
 */
#pragma once

#include <chrono>
#include <cstdint>
#include <string>

/// Times a scope and, unless quiet, prints the time at its end.
class Stopwatch {
public:
    explicit Stopwatch(std::string label, bool quiet = false)
        : m_label(std::move(label))
        , m_quiet(quiet) {}
    ~Stopwatch() {
        if (!m_stopped)
            stop();
    }
    Stopwatch(const Stopwatch&) = delete;
    Stopwatch& operator=(const Stopwatch&) = delete;

    std::int64_t elapsedMs() const { return elapsed<std::chrono::milliseconds>(); }
    void stop();

private:
    template <class Unit>
    std::int64_t elapsed() const {
        return std::chrono::duration_cast<Unit>(std::chrono::steady_clock::now() - m_start).count();
    }

    std::string m_label;
    bool m_quiet;
    bool m_stopped = false;
    // Declared last, so the clock starts after the label has been moved in.
    std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};
