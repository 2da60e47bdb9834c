#pragma once

#include "app/Subject.h"
#include "app/UIState.h"

#include <QPointer>
#include <QWidget>
#include <atomic>
#include <memory>
#include <string>
#include <type_traits>

/// The living state. UIStateService::change writes it.
const UIState& uiState();

/// Brings the user-interface state to the widgets, on the GUI thread, and knows the main window. Any thread
/// may ask for the window's screen.
class UIStateService {
public:
    static UIStateService& instance();

    /// Writes the state and tells all subscribers.
    template <class Edit>
    void change(Edit edit) {
        store(edit);
        publish();
    }
    /// Writes the state; subscribers hear of it with the next publication.
    template <class Edit>
    void store(Edit edit) {
        edit(writableState());
    }
    /// Hands the state to all subscribers, then clears its notices. Before the main window was shown nothing
    /// happens.
    void publish();

    /// Shows a part of the state: `show` is called with what `read` gives now, and again whenever a
    /// publication brings a different value.
    template <class Read, class Show>
    [[nodiscard]] Subscription follow(Read read, Show show) {
        using Part = std::remove_cvref_t<std::invoke_result_t<Read, const UIState&>>;
        Part shown = read(uiState());
        show(shown);
        return stateSubject.subscribe([=](const UIState& state) mutable {
            const Part& present = read(state);
            if (present == shown)
                return;
            shown = present;
            show(shown);
        });
    }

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
    static UIState& writableState();
    void rememberScreen();

    QPointer<QWidget> m_mainWindow;
    std::atomic<std::shared_ptr<const Screen>> m_screen = std::make_shared<const Screen>();
    bool m_ready = false;
    int m_publishing = 0;
};
