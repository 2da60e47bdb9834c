/*
 * Turns inotify's close-after-write events in one folder into calls of onWritten. The constructor
 * opens a non-blocking queue and hooks it to the Qt event loop, setFolder() swaps the one watch on
 * it, and readEvents() drains it and filters by file name.
 */
#include "catalog/WriteWatch.h"

#include "app/Log.h"
#include "imageio/ImageKinds.h"

#include <array>
#include <cerrno>
#include <cstring>
#include <sys/inotify.h>
#include <unistd.h>

WriteWatch::WriteWatch(std::function<void()> onWritten)
    : m_onWritten(std::move(onWritten))
    , m_events(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
    if (m_events < 0) {
        Logger::log(LogLevel::Warning, LogCategory::Browser,
                    "Written files can't be watched:", std::strerror(errno));
        return;
    }
    m_notifier = std::make_unique<QSocketNotifier>(m_events, QSocketNotifier::Read);
    QObject::connect(m_notifier.get(), &QSocketNotifier::activated, [this] { readEvents(); });
}

WriteWatch::~WriteWatch() {
    // The notifier has to stop polling the descriptor before it is closed.
    m_notifier.reset();
    if (m_events >= 0)
        close(m_events);
}

void WriteWatch::setFolder(const std::string& folder) {
    // The same folder keeps its number, but one that was made anew gets another.
    const int watch = inotify_add_watch(m_events, folder.c_str(), IN_CLOSE_WRITE | IN_ONLYDIR);
    // A folder that can't be watched gives -1, which differs too: the old watch goes and none is
    // left.
    if (m_watch >= 0 && watch != m_watch)
        inotify_rm_watch(m_events, m_watch);
    m_watch = watch;
}

void WriteWatch::readEvents() {
    alignas(inotify_event) std::array<char, 16'384> buffer;
    bool isWritten = false;
    for (ssize_t size; (size = read(m_events, buffer.data(), buffer.size())) > 0;)
        for (const char* at = buffer.data(); at < buffer.data() + size;) {
            const auto* const event = reinterpret_cast<const inotify_event*>(at);
            isWritten |= event->len > 0 && isSupportedImageFile(event->name);
            // len counts the padding behind the name, so this lands on the next event.
            at += sizeof(inotify_event) + event->len;
        }
    if (isWritten)
        m_onWritten();
}
