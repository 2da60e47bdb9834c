#pragma once

#include <cmath>
#include <numbers>
#include <random>

namespace orvitone {

/// The chance in what film shows. Each thread has its own, so that renders don't wait for each other.
inline std::mt19937_64& filmRandom() {
    thread_local std::mt19937_64 engine(std::random_device{}());
    return engine;
}

// Not by the standard library's distributions, which draw other numbers in each version of it: what a seed
// gives must stay.

/// Less than `highest`.
inline float randomFloat(float lowest, float highest, std::mt19937_64& random = filmRandom()) {
    return lowest + (highest - lowest) * static_cast<float>(random() >> 40) * 0x1p-24f;
}
inline int randomInt(int lowest, int highest, std::mt19937_64& random = filmRandom()) {
    return lowest +
           static_cast<int>((random() >> 32) * static_cast<std::uint64_t>(highest - lowest + 1) >> 32);
}
/// From the normal distribution.
inline float randomNormal(float mean, float deviation, std::mt19937_64& random) {
    const float distance = std::sqrt(-2 * std::log(1 - randomFloat(0, 1, random)));
    return mean + deviation * distance * std::cos(randomFloat(0, 2 * std::numbers::pi_v<float>, random));
}

} // namespace orvitone
