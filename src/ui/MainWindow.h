#pragma once

#include "app/Subject.h"

#include <QMainWindow>
#include <QTimer>
#include <string>
#include <vector>

/// The program's one top-level window.
class MainWindow : public QMainWindow {
    Q_OBJECT

public:
    MainWindow();
    ~MainWindow() override;

    /// Builds the contents; called once, after the window was first shown.
    void initialize();

    /// Files that the system asks to open. They are opened together shortly after the last one.
    void queueFileOpen(const std::string& path);

    // The window's place in the user-interface state.
    void restoreGeometry();
    void saveGeometry() const;

protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void setupUi();
    void connectControls();
    void closeOnRequest();
    void openQueuedFiles();
    void onApplicationStateChanged(Qt::ApplicationState state);
    void onScreenChanged(const QScreen* screen);

    Subscriptions m_subscriptions;
    std::vector<std::string> m_pendingOpenFiles;
    QTimer m_closeRequestTimer;
    QTimer m_openFilesTimer;
};
