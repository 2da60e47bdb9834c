#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <vector>

// A bench prints one line a figure: its name, the median in milliseconds, and how many times longer that is
// than a plain copy of the same data in the same run, which makes figures of different machines comparable.

template <class Work>
double timeMs(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

/// `tidy` runs after each measurement and doesn't count.
template <class Work, class Tidy>
double medianMs(Work work, Tidy tidy) {
    work(); // fills caches and starts threads
    tidy();
    std::array<double, 7> times;
    for (double& time : times) {
        time = timeMs(work);
        tidy();
    }
    std::ranges::nth_element(times, times.begin() + times.size() / 2);
    return times[times.size() / 2];
}

template <class Work>
double medianMs(Work work) {
    return medianMs(work, [] {});
}

/// Measures work on so many bytes.
class Bench {
public:
    explicit Bench(size_t bytes) {
        const std::vector<char> from(bytes, 1);
        std::vector<char> to(bytes);
        m_copyMs = medianMs([&] {
            std::memcpy(to.data(), from.data(), bytes);
            // Keeps the compiler from leaving the copy out.
            asm volatile("" : : "r"(to.data()) : "memory");
        });
    }

    template <class Work, class... Tidy>
    void run(const char* name, Work work, Tidy... tidy) const {
        print(name, medianMs(work, tidy...));
    }

    /// For what is slow only the first time.
    template <class Work>
    void runOnce(const char* name, Work work) const {
        print(name, timeMs(work));
    }

private:
    void print(const char* name, double ms) const {
        std::printf("%s\t%.2f\t%.2f\n", name, ms, ms / m_copyMs);
        std::fflush(stdout);
    }

    double m_copyMs;
};
