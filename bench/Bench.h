#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <string>
#include <vector>

// A bench prints one line a figure: its name, the median in milliseconds, and how many times longer that is
// than a plain copy of the same data in the same run, which makes figures of different machines comparable.
// Where no such copy would mean anything, a line has only the name and the figure.

inline void print(const std::string& name, double figure) {
    std::printf("%s\t%.2f\n", name.c_str(), figure);
    std::fflush(stdout);
}

/// Of this process, as the system tells it: "VmRSS" is what it holds, "VmHWM" the most that it held.
inline double memoryMegabytes(const char* field) {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(field))
            return std::stod(line.substr(line.find(':') + 1)) / 1024;
    return 0;
}

inline void forgetMostMemory() {
    std::ofstream("/proc/self/clear_refs") << 5;
}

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

/// Floats from 0 to 1 that fill so many bytes.
inline std::vector<float> makeNoise(std::size_t bytes) {
    std::vector<float> values(bytes / sizeof(float));
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = static_cast<float>(i * 7 % 1021) / 1021;
    return values;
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
    void run(const std::string& name, Work work, Tidy... tidy) const {
        printBesideCopy(name, medianMs(work, tidy...));
    }

    /// For what is slow only the first time.
    template <class Work>
    void runOnce(const std::string& name, Work work) const {
        printBesideCopy(name, timeMs(work));
    }

private:
    void printBesideCopy(const std::string& name, double ms) const {
        std::printf("%s\t%.2f\t%.2f\n", name.c_str(), ms, ms / m_copyMs);
        std::fflush(stdout);
    }

    double m_copyMs;
};
