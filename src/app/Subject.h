#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

/// One running subscription; ends when destroyed.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end)
        : m_end(std::move(end)) {}
    Subscription(Subscription&& other) noexcept
        : m_end(std::exchange(other.m_end, nullptr)) {}
    Subscription& operator=(Subscription&& other) noexcept {
        std::swap(m_end, other.m_end);
        return *this;
    }
    ~Subscription() { end(); }

    void end() {
        if (auto end = std::exchange(m_end, nullptr))
            end();
    }

private:
    std::function<void()> m_end;
};

/// All subscriptions of one owner, usually a widget's member: they end with it.
class Subscriptions {
public:
    Subscriptions& operator+=(Subscription subscription) {
        m_all.push_back(std::move(subscription));
        return *this;
    }
    void end() { m_all.clear(); }

private:
    std::vector<Subscription> m_all;
};

/// Hands each published value to the subscribers present at that moment, on the calling thread and in the
/// order in which they subscribed. Nothing is replayed. A subscriber may subscribe, leave or publish while it
/// is called. All use of one subject stays on one thread.
template <class T>
class Subject {
public:
    using Subscriber = std::function<void(const T&)>;

    [[nodiscard]] Subscription subscribe(Subscriber subscriber) {
        auto entry = std::make_shared<Entry>(std::move(subscriber));
        m_entries->push_back(entry);
        return Subscription([entries = std::weak_ptr(m_entries), entry] {
            entry->active = false;
            if (const auto all = entries.lock())
                std::erase(*all, entry);
        });
    }

    void publish(const T& value) const {
        const auto present = *m_entries;
        for (const auto& entry : present)
            if (entry->active)
                entry->call(value);
    }

private:
    struct Entry {
        explicit Entry(Subscriber subscriber)
            : call(std::move(subscriber)) {}
        Subscriber call;
        bool active = true;
    };
    std::shared_ptr<std::vector<std::shared_ptr<Entry>>> m_entries =
        std::make_shared<std::vector<std::shared_ptr<Entry>>>();
};
