/*
 * Turns changes on disk into requests to list the browser's folder anew. The folder watcher and
 * the write watch go through changed() and a short delay to onChanges(), while a timer polls the
 * volumes. Both ways end in rescan(), which asks the model at once or, in another workspace, sets
 * a flag that onUIState() redeems. All of it needs a running event loop.
 */
#include "catalog/FsWatchService.h"

#include "app/Log.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"

#include <QCoreApplication>
#include <QDir>
#include <QSet>

namespace {
// The delay counts from the first change, so steady writing leads to about two listings a second
// at most.
constexpr int debounceMs = 500;
constexpr int pollMs = 5000;
constexpr int youngMs = 2000;
} // namespace

// The application object owns the service, so it must exist before the first call.
FsWatchService* FsWatchService::instance() {
    static auto* const service = new FsWatchService(browserFoldersModel(), QCoreApplication::instance());
    return service;
}

// The write watch's callback uses the debounce timer, which is declared before it and so exists
// first.
FsWatchService::FsWatchService(BrowserFoldersModel& model, QObject* parent)
    : QObject(parent)
    , m_model(model)
    , m_writeWatch([this] { changed(); }) {
    m_debounceTimer.setSingleShot(true);
    m_debounceTimer.setInterval(debounceMs);
    connect(&m_debounceTimer, &QTimer::timeout, this, &FsWatchService::onChanges);
    connect(&m_watcher, &QFileSystemWatcher::directoryChanged, this, [this](const QString& path) {
        Logger::log(LogLevel::Debug, LogCategory::Browser, "Directory changed on disk:", path.toStdString());
        changed();
    });
    m_youngTimer.setInterval(youngMs);
    connect(&m_youngTimer, &QTimer::timeout, this, [this] {
        // In another workspace the images aren't looked at. onUIState() starts the timer again,
        // and its next tick decides whether it goes on.
        if (!UIStateService::instance().isBrowserWorkspace() || !m_model.lookAtYoungImages())
            m_youngTimer.stop();
    });
    m_subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState&) { onUIState(); });
    connect(&m_pollTimer, &QTimer::timeout, this, &FsWatchService::pollVolumes);
    m_pollTimer.start(pollMs);
    updateWatchedPaths();
}

void FsWatchService::changed() {
    // Later changes don't put it off: copying many files may take long.
    if (!m_debounceTimer.isActive())
        m_debounceTimer.start();
}

void FsWatchService::setExtraPaths(const std::set<std::string>& paths) {
    if (paths == m_extraPaths)
        return;
    m_extraPaths = paths;
    updateWatchedPaths();
}

void FsWatchService::updateWatchedPaths() {
    std::set<std::string> paths = m_extraPaths;
    paths.insert(uiState().browser.directory.current);
    m_writeWatch.setFolder(uiState().browser.directory.current);
    QSet<QString> wanted;
    // The test for empty is needed: QDir takes an empty path as the working directory.
    for (const std::string& path : paths)
        if (const QString folder = QString::fromStdString(path); !path.empty() && QDir(folder).exists())
            wanted.insert(folder);

    const QStringList directories = m_watcher.directories();
    const QSet<QString> watched(directories.begin(), directories.end());
    // Only differences are passed on, and no empty lists, about which Qt warns.
    if (const QSet<QString> gone = watched - wanted; !gone.isEmpty())
        m_watcher.removePaths(gone.values());
    if (const QSet<QString> added = wanted - watched; !added.isEmpty())
        m_watcher.addPaths(added.values());
}

void FsWatchService::onChanges() {
    m_model.refreshVolumes();
    // Qt stops watching a folder that is deleted. If it exists again by now, this adds it anew.
    updateWatchedPaths();
    rescan();
}

void FsWatchService::pollVolumes() {
    if (m_model.refreshVolumes())
        rescan();
}

void FsWatchService::onUIState() {
    updateWatchedPaths();
    if (!m_youngTimer.isActive())
        m_youngTimer.start();
    if (m_pendingRescan && UIStateService::instance().isBrowserWorkspace()) {
        // Cleared first, so a state change during the request can't repeat it. However many
        // changes came meanwhile, one listing covers them.
        m_pendingRescan = false;
        m_model.requestRescan(false);
    }
}

void FsWatchService::rescan() {
    if (UIStateService::instance().isBrowserWorkspace())
        m_model.requestRescan(false);
    else
        m_pendingRescan = true;
}
