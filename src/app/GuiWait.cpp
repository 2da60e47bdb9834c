#include "app/GuiWait.h"

#include "app/UIStateService.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QScopedValueRollback>
#include <QSemaphore>
#include <QThread>
#include <QThreadPool>
#include <utility>
#include <vector>

namespace {
bool waiting = false;
std::vector<std::function<void()>> postponed;

/// Threads of its own, which stay: nobody shall wait for other work, or for a new thread.
QThreadPool& pool() {
    static QThreadPool threads;
    threads.setExpiryTimeout(-1);
    return threads;
}

/// A wait that began during another one ends before it.
void runPostponed() {
    if (!waiting)
        for (const auto& action : std::exchange(postponed, {}))
            QMetaObject::invokeMethod(qApp, action, Qt::QueuedConnection);
}
} // namespace

void keepGuiAlive(const std::function<void()>& work) {
    if (!qApp || QThread::currentThread() != qApp->thread())
        return work();
    constexpr int moment = 50;
    QEventLoop loop;
    QSemaphore ended;
    pool().start([&] {
        work();
        QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
        ended.release();
    });
    if (ended.tryAcquire(1, moment))
        return;
    {
        const QScopedValueRollback isWaiting(waiting, true);
        loop.exec(QEventLoop::ExcludeUserInputEvents);
    }
    runPostponed();
    if (ended.tryAcquire(1, moment))
        return;
    // The program ends. A window that no longer answers shall not be seen.
    if (QWidget* const window = UIStateService::instance().mainWindow())
        window->hide();
    ended.acquire();
}

bool isGuiWaiting() {
    return waiting;
}

void runAfterGuiWait(std::function<void()> action) {
    postponed.push_back(std::move(action));
}
