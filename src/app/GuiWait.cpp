#include "app/GuiWait.h"

#include "app/UIStateService.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QScopedValueRollback>
#include <QThread>
#include <QThreadPool>
#include <memory>
#include <semaphore>
#include <utility>
#include <vector>

using namespace std::chrono_literals;

namespace {
bool waiting = false;
std::vector<std::function<void()>> postponed;

/// Threads of its own, which stay: nobody shall wait for other work, or for a new thread. When the process
/// ends they have nothing to do, and nobody waits for them.
QThreadPool& pool() {
    static auto& threads = *new QThreadPool;
    threads.setExpiryTimeout(-1);
    return threads;
}

/// A wait that began during another one ends before it.
void runPostponed() {
    if (!waiting)
        for (const auto& action : std::exchange(postponed, {}))
            QMetaObject::invokeMethod(
                qApp, [action] { runAfterGuiWait(action); }, Qt::QueuedConnection);
}
} // namespace

void keepGuiAlive(const std::function<void()>& work) {
    if (!qApp || QThread::currentThread() != qApp->thread())
        return work();
    constexpr int workEnded = 1;
    QEventLoop loop;
    // Its release still touches it when the GUI thread has gone on.
    const auto ended = std::make_shared<std::binary_semaphore>(0);
    pool().start([&work, &loop, ended] {
        work();
        QMetaObject::invokeMethod(
            &loop, [&loop] { loop.exit(workEnded); }, Qt::QueuedConnection);
        ended->release();
    });
    if (ended->try_acquire_for(50ms))
        return;
    int reason = 0;
    {
        const QScopedValueRollback isWaiting(waiting, true);
        reason = loop.exec(QEventLoop::ExcludeUserInputEvents);
    }
    runPostponed();
    // Else the program ends. A window that no longer answers shall not be seen.
    if (QWidget* const window = UIStateService::instance().mainWindow(); window && reason != workEnded)
        window->hide();
    ended->acquire();
}

void runAfterGuiWait(std::function<void()> action) {
    if (!waiting)
        return action();
    postponed.push_back(std::move(action));
}
