#include "ui/DeferredImageQueue.h"

#include "ui/DeferredImage.h"

#include <QCoreApplication>
#include <algorithm>

DeferredImageQueue& DeferredImageQueue::instance() {
    static auto* const queue = new DeferredImageQueue(QCoreApplication::instance());
    return *queue;
}

DeferredImageQueue::DeferredImageQueue(QObject* parent)
    : QObject(parent) {
    // Short enough to go unnoticed, and long enough for what only flies past to be gone.
    m_tick.setInterval(30);
    connect(&m_tick, &QTimer::timeout, this, &DeferredImageQueue::serve);
}

void DeferredImageQueue::add(DeferredImage* image) {
    if (std::ranges::find(m_waiting, image) != m_waiting.end())
        return;
    m_waiting.push_back(image);
    if (!m_tick.isActive())
        m_tick.start();
}

void DeferredImageQueue::remove(DeferredImage* image) {
    std::erase(m_waiting, image);
}

void DeferredImageQueue::serve() {
    // Those that have left the view come back when they are painted again.
    std::erase_if(m_waiting, [](const DeferredImage* image) { return !image->isInView(); });
    for (DeferredImage* image : std::vector(m_waiting))
        if (image->startWork())
            image->stopWaiting();
    if (m_waiting.empty())
        m_tick.stop();
}
