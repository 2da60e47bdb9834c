/*
 * Declares a toolbar on BaseToolbar that makes its buttons from an icon and a command key and
 * keeps pointers to some of its controls.
 */
#pragma once

#include "app/UIState.h"
#include "ui/kit/BaseToolbar.h"
#include "ui/kit/Controls.h"

/// Runs commands and shows the published state.
class EditorToolbar final : public BaseToolbar {
    Q_OBJECT

public:
    explicit EditorToolbar(QWidget* parent = nullptr);

private:
    /// Bound to its command, unless that is null.
    IconButton* addIcon(QHBoxLayout* section, const char* iconId, const char* command,
                        bool checkable = false);
    void addText(const QString& name, const char* command);
    void fillLeft();
    void fillCenter();
    void fillRight();
    void showState(const UIState& state);
    void share();

    // These pointers start as null, so whatever uses one has to run after the control has been
    // made and stored. They are plain pointers and delete nothing.
    ButtonRowSwitch* m_pages = nullptr;
    IconButton* m_functionPanel = nullptr;
    IconButton* m_filmstrip = nullptr;
    IconButton* m_toolsPanel = nullptr;
    IconButton* m_preview = nullptr;
    IconButton* m_zoom = nullptr;
    IconButton* m_histogram = nullptr;
    IconButton* m_clipping = nullptr;
    IconButton* m_share = nullptr;
};
