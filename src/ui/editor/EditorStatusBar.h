#pragma once

#include "ui/kit/BaseStatusBar.h"

#include <QLabel>
#include <QTimer>

/// Tells what the active image is, and on the right which film its edits apply.
class EditorStatusBar final : public BaseStatusBar {
    Q_OBJECT

public:
    explicit EditorStatusBar(QWidget* parent = nullptr);

private:
    void refresh();

    QLabel* const m_image = new QLabel;
    QLabel* const m_film = new QLabel;
    QTimer m_refreshTimer;
};
