#pragma once

#include "app/Mailbox.h"

#include <QTimer>
#include <vector>

class DeferredImage;

/// The widgets whose work couldn't begin at once, in the order in which they came. Only those in view get
/// their turn.
class DeferredImageQueue final : public QObject {
public:
    /// Lives as long as the application object.
    static DeferredImageQueue& instance();

    void add(DeferredImage* image);
    void remove(DeferredImage* image);
    /// Lets all begin that can. Whoever has ended a piece of work calls it, so that the next one follows at
    /// once.
    void serve();
    void serveSoon();
    /// For the workers that tell their end.
    Mailbox::Address address() const { return m_mailbox.address(); }

private:
    explicit DeferredImageQueue(QObject* parent);

    std::vector<DeferredImage*> m_waiting;
    QTimer m_tick;
    Mailbox m_mailbox;
};
