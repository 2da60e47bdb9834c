#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

class QObject;

/// Where workers put their results for its owner, an object of the GUI thread that may be gone by then. The
/// owner keeps it, workers get its address.
class Mailbox {
    struct State;

public:
    class Address {
    public:
        /// Whether the owner still exists, so that long work can end early.
        bool isInUse() const;
        /// Has the GUI thread call it soon, unless the owner is gone by then.
        void post(std::function<void()> call) const;

    private:
        friend class Mailbox;
        explicit Address(std::shared_ptr<State> state)
            : m_state(std::move(state)) {}
        std::shared_ptr<State> m_state;
    };

    Mailbox();
    ~Mailbox();
    Mailbox(const Mailbox&) = delete;
    Mailbox& operator=(const Mailbox&) = delete;

    Address address() const { return Address(m_state); }

private:
    std::shared_ptr<State> m_state;
};
