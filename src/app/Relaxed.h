#pragma once

#include <atomic>
#include <type_traits>

/// A value that the GUI thread writes and other threads read, each use standing for itself. Copies like a
/// plain value, so that records may hold it.
template <class T>
class Relaxed {
public:
    Relaxed(T value = {})
        : m_value(value) {}
    Relaxed(const Relaxed& other)
        : Relaxed(T(other)) {}
    Relaxed& operator=(const Relaxed& other) { return *this = T(other); }
    Relaxed& operator=(T value) {
        m_value.store(value, std::memory_order_relaxed);
        return *this;
    }
    operator T() const { return m_value.load(std::memory_order_relaxed); }
    bool operator==(const Relaxed& other) const { return T(*this) == T(other); }

private:
    std::atomic<T> m_value;
};

// In a document it is the plain value.
template <class Archive, class T>
T save_minimal(const Archive&, const Relaxed<T>& value) {
    return value;
}
template <class Archive, class T>
void load_minimal(const Archive&, Relaxed<T>& value, const std::type_identity_t<T>& stored) {
    value = stored;
}
