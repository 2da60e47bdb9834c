#pragma once

#include <QSocketNotifier>
#include <functional>
#include <memory>
#include <string>

/// Tells when images of a folder have been written to their end. The toolkit's watcher knows only which files
/// come and go.
class WriteWatch {
public:
    explicit WriteWatch(std::function<void()> onWritten);
    ~WriteWatch();
    WriteWatch(const WriteWatch&) = delete;
    WriteWatch& operator=(const WriteWatch&) = delete;

    /// In place of the one before. It may not exist.
    void setFolder(const std::string& folder);

private:
    void readEvents();

    const std::function<void()> m_onWritten;
    const int m_events;
    int m_watch = -1;
    std::unique_ptr<QSocketNotifier> m_notifier;
};
