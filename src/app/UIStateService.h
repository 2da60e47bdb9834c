#pragma once

#include "app/Subject.h"
#include "app/UIState.h"

#include <QPointer>
#include <QWidget>
#include <atomic>
#include <memory>
#include <string>

/// The living state; whoever changes it then calls UIStateService::publish.
UIState& uiState();

/// Brings the user-interface state to the widgets, on the GUI thread, and knows the main window. Any thread
/// may ask for the window's screen.
class UIStateService {
public:
    static UIStateService& instance();

    /// Hands the state to all subscribers, then clears its notices. Before the main window was shown nothing
    /// happens.
    void publish();
    /// From now on publish delivers.
    void setReady() { m_ready = true; }

    bool isBrowserWorkspace() const;
    bool isEditorWorkspace() const;
    void switchToBrowser();
    void switchToEditor();
    void switchToVariants();
    void switchToFullscreenPreview();

    void clearEditorSelection(bool publishNow);
    /// Whether the crop is being edited.
    bool editorFlag() const;
    void setEditorFlag(bool cropMode, bool publishNow);

    bool isProjectsFunctionPanel() const;
    bool isFoldersFunctionPanel() const;
    /// Also true while the panel is hidden.
    bool isProjectsMode() const;
    bool isFoldersMode() const;

    /// Replaces a preset sorting and a category that the preset store doesn't list.
    void validatePresetSelection();

    void publishInt() { pingSubject.publish(0); }
    void publishDisplayName(const std::string& screen);

    QWidget* mainWindow() const { return m_mainWindow; }
    void setMainWindow(QWidget* window);
    /// Empty when the main window is on no screen.
    std::string mainWindowScreenName() const;
    float devicePixelRatio() const;

    void showNotification(const std::string& text);

    Subject<UIState> stateSubject;
    Subject<int> pingSubject; ///< the favourite presets changed
    Subject<std::string> notificationSubject;
    Subject<std::string> displaySubject; ///< the main window moved to this screen

private:
    struct Screen {
        std::string name;
        float devicePixelRatio = 2;
    };

    UIStateService() = default;
    void rememberScreen();

    QPointer<QWidget> m_mainWindow;
    std::atomic<std::shared_ptr<const Screen>> m_screen = std::make_shared<const Screen>();
    bool m_ready = false;
    int m_publishing = 0;
};
