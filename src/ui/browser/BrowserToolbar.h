/*
 * Declares the browser's toolbar, whose buttons are fixed for its lifetime while their marks
 * follow the UI state.
 */
#pragma once

#include "ui/kit/BaseToolbar.h"
#include "ui/kit/Controls.h"

class BrowserToolbar : public BaseToolbar {
    Q_OBJECT

public:
    explicit BrowserToolbar(QWidget* parent = nullptr);

private:
    IconButton* addButton(const char* iconId, const char* styleClass, const char* command);
    /* Marks the settings button while an update is available. */
    void showUpdateMark(bool available);

    ButtonRowSwitch* const m_pages;
    IconButton* const m_settings;
    IconButton* const m_leftPanel;
    IconButton* const m_export;
    IconButton* const m_previewEdits;
};
