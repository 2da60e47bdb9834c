#pragma once

#include "app/Subject.h"

#include <QMainWindow>
#include <QTimer>
#include <functional>
#include <string>
#include <vector>

/// The program's one top-level window.
class MainWindow : public QMainWindow {
    Q_OBJECT

public:
    MainWindow();
    ~MainWindow() override;

    /// Adds a screen that fills the window in these workspaces. Before initialize.
    void addScreen(QWidget* screen, std::vector<std::string> workspaces);
    /// Called once, after the window was first shown.
    void initialize();

    /// Opens images in the editor.
    std::function<void(const std::vector<std::string>&)> openFiles = [](const auto&) {};

    /// Files that the system asks to open. They are opened together shortly after the last one.
    void queueFileOpen(const std::string& path);

    // The window's place in the user-interface state.
    void restoreGeometry();
    void saveGeometry() const;

protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void buildMenuBar();
    void connectControls();
    void showScreens(const std::string& workspace);
    void closeOnRequest();
    void openQueuedFiles();
    void onApplicationStateChanged(Qt::ApplicationState state);
    void onScreenChanged(const QScreen* screen);

    struct Screen {
        QWidget* widget;
        std::vector<std::string> workspaces;
    };
    std::vector<Screen> m_screens;
    Subscriptions m_subscriptions;
    std::vector<std::string> m_pendingOpenFiles;
    QTimer m_closeRequestTimer;
    QTimer m_openFilesTimer;
};
