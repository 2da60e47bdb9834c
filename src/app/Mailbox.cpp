/*
 * Posts calls to a QObject in a state that the owner and all addresses share. The owner's
 * destructor takes the object out under the lock, so later posts find null and do nothing.
 */
#include "app/Mailbox.h"

#include <QObject>

struct Mailbox::State {
    std::mutex lock;
    std::unique_ptr<QObject> receiver = std::make_unique<QObject>();
    std::atomic<bool> inUse = true;
};

Mailbox::Mailbox()
    : m_state(std::make_shared<State>()) {}

Mailbox::~Mailbox() {
    m_state->inUse = false;
    // Outlives the lock below: a dropped call whose captured objects post again would otherwise
    // lock the mutex twice.
    std::unique_ptr<QObject> receiver;
    {
        const std::lock_guard lock(m_state->lock);
        receiver = std::move(m_state->receiver);
    }
    // The calls that still wait end with it.
}

bool Mailbox::Address::isInUse() const {
    return m_state->inUse;
}

void Mailbox::Address::post(std::function<void()> call) const {
    const std::lock_guard lock(m_state->lock);
    if (m_state->receiver)
        QMetaObject::invokeMethod(m_state->receiver.get(), std::move(call), Qt::QueuedConnection);
}
