#include "app/GuiWait.h"

#include "app/UIStateService.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QScopedValueRollback>
#include <QSemaphore>
#include <QThread>
#include <QThreadPool>

namespace {
bool waiting = false;

/// Threads of its own, which stay: nobody shall wait for other work, or for a new thread.
QThreadPool& pool() {
    static QThreadPool threads;
    threads.setExpiryTimeout(-1);
    return threads;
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
