/*
 * Holds the widgets that wait for work and offers them their turn from a single timer. serve asks
 * each one in view to start, and whoever succeeds leaves the list. The timer runs as long as
 * anyone waits, and serveSoon can bring its next tick forward but not put it off.
 */
#include "ui/thumbnails/DeferredImageQueue.h"

#include "ui/thumbnails/DeferredImage.h"

#include <QCoreApplication>
#include <algorithm>

using namespace std::chrono_literals;

DeferredImageQueue& DeferredImageQueue::instance() {
    static auto* const queue = new DeferredImageQueue(QCoreApplication::instance());
    return *queue;
}

DeferredImageQueue::DeferredImageQueue(QObject* parent)
    : QObject(parent) {
    connect(&m_tick, &QTimer::timeout, this, &DeferredImageQueue::serve);
}

void DeferredImageQueue::add(DeferredImage* image) {
    if (std::ranges::find(m_waiting, image) == m_waiting.end())
        m_waiting.push_back(image);
    serveSoon();
}

void DeferredImageQueue::remove(DeferredImage* image) {
    std::erase(m_waiting, image);
}

void DeferredImageQueue::serveSoon() {
    // Short enough to go unnoticed, and long enough for what only flies past to be gone.
    constexpr auto delay = 30ms;
    if (!m_tick.isActive() || m_tick.remainingTimeAsDuration() > delay)
        m_tick.start(delay);
}

void DeferredImageQueue::serve() {
    bool anyInView = false;
    // Iterates over a copy, because stopWaiting removes the widget from m_waiting.
    for (DeferredImage* image : std::vector(m_waiting)) {
        if (!image->isInView())
            continue;
        if (image->startWork())
            image->stopWaiting();
        else
            anyInView = true;
    }
    if (m_waiting.empty())
        m_tick.stop();
    else
        m_tick.start(anyInView ? 30ms : 200ms);
}
