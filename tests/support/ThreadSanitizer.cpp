#include <QApplication>
#include <QRunnable>
#include <QThreadPool>
#include <dlfcn.h>
#include <functional>
#include <opencv2/core/utility.hpp>
#include <sanitizer/tsan_interface.h>

// ThreadSanitizer doesn't see how the toolkit and the image library hand work to other threads, since they
// are built without it, and would report all that is handed over. The functions of those libraries that the
// program calls for it are replaced here by ones that tell it and go on to the real ones. This file is built
// without the sanitizer.

extern "C" const char* __tsan_default_options() {
    // The helper program that makes film profiles is started while threads run.
    return "ignore_noninstrumented_modules=1:die_after_fork=0:history_size=4";
}

extern "C" const char* __tsan_default_suppressions() {
    return // The event's arrival is told only after these have looked at its type.
        "race_top:OrvitoneApp::route\n"
        "race_top:QEvent::type\n"
        // Handed over work may end before the call that did so, which then deletes it: the toolkit counts
        // that.
        "race:~QFunctorSlotObject\n"
        // The standard library's own lock in atomic shared pointers, which the sanitizer doesn't know.
        "race:std::_Sp_atomic\n"
        // Now and then the sanitizer forgets all it knows but for what the main thread wrote to its stack.
        // Other threads read that only here.
        "race:cv::ParallelLoopBodyLambdaWrapper::operator()\n"
        // Brought along by the image library; takes locks of its own in either order.
        "deadlock:libgdal\n";
}

namespace {
template <class Function>
Function* real(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

void release(const void* place) {
    __tsan_release(const_cast<void*>(place));
}
void acquire(const void* place) {
    __tsan_acquire(const_cast<void*>(place));
}

struct Body : cv::ParallelLoopBody {
    explicit Body(const cv::ParallelLoopBody& theBody)
        : body(theBody) {}
    void operator()(const cv::Range& range) const override {
        acquire(this);
        body(range);
        release(this);
    }
    const cv::ParallelLoopBody& body;
};

struct Runnable : QRunnable {
    explicit Runnable(QRunnable* theWork)
        : work(theWork) {
        release(this);
    }
    void run() override {
        acquire(this);
        const bool isOurs = work->autoDelete();
        work->run();
        if (isOurs)
            delete work;
    }
    QRunnable* const work;
};
} // namespace

void cv::parallel_for_(const Range& range, const ParallelLoopBody& body, double stripes) {
    static auto* const next = real<void(const Range&, const ParallelLoopBody&, double)>(
        "_ZN2cv13parallel_for_ERKNS_5RangeERKNS_16ParallelLoopBodyEd");
    const Body told(body);
    release(&told);
    next(range, told, stripes);
    acquire(&told);
}

void QThreadPool::start(QRunnable* work, int priority) {
    static auto* const next =
        real<void(QThreadPool*, QRunnable*, int)>("_ZN11QThreadPool5startEP9QRunnablei");
    next(this, new Runnable(work), priority);
}

void QThreadPool::start(std::function<void()> work, int priority) {
    start(QRunnable::create(std::move(work)), priority);
}

bool QMetaObject::invokeMethodImpl(QObject* receiver, QtPrivate::QSlotObjectBase* slot,
                                   Qt::ConnectionType type, void* result) {
    static auto* const next = real<bool(QObject*, QtPrivate::QSlotObjectBase*, Qt::ConnectionType, void*)>(
        "_ZN11QMetaObject16invokeMethodImplEP7QObjectPN9QtPrivate15QSlotObjectBaseEN2Qt14ConnectionTypeEPv");
    release(receiver);
    return next(receiver, slot, type, result);
}

bool QApplication::notify(QObject* receiver, QEvent* event) {
    static auto* const next =
        real<bool(QApplication*, QObject*, QEvent*)>("_ZN12QApplication6notifyEP7QObjectP6QEvent");
    if (event->type() == QEvent::MetaCall)
        acquire(receiver);
    return next(this, receiver, event);
}
