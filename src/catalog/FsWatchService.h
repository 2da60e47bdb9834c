#pragma once

#include "app/Subject.h"
#include "catalog/WriteWatch.h"

#include <QFileSystemWatcher>
#include <QTimer>
#include <set>
#include <string>

class BrowserFoldersModel;

/// Asks the browser to list anew when something changes on disk: in the folder it shows and its images, in
/// the folders open in its tree, or among the mounted volumes. What happens while another workspace is shown
/// waits for its return.
class FsWatchService final : public QObject {
public:
    /// Lives as long as the application object.
    static FsWatchService* instance();

    FsWatchService(BrowserFoldersModel& model, QObject* parent);

    /// The folders that the tree shows open.
    void setExtraPaths(const std::set<std::string>& paths);

private:
    void updateWatchedPaths();
    void changed();
    void onChanges();
    void pollVolumes();
    void onUIState();
    void rescan();

    BrowserFoldersModel& m_model;
    QFileSystemWatcher m_watcher;
    QTimer m_debounceTimer;
    QTimer m_pollTimer;
    WriteWatch m_writeWatch;
    /// Runs only while images are young: what other computers write to a network share tells nothing.
    QTimer m_youngTimer;
    std::set<std::string> m_extraPaths;
    bool m_pendingRescan = false;
    Subscriptions m_subscriptions;
};
