#pragma once

#include <random>

namespace orvitone {

/// The chance in what film shows. Each thread has its own, so that renders don't wait for each other.
inline std::mt19937_64& filmRandom() {
    thread_local std::mt19937_64 engine(std::random_device{}());
    return engine;
}

inline int randomInt(int lowest, int highest) {
    return std::uniform_int_distribution(lowest, highest)(filmRandom());
}
inline float randomFloat(float lowest, float highest) {
    return std::uniform_real_distribution(lowest, highest)(filmRandom());
}

} // namespace orvitone
