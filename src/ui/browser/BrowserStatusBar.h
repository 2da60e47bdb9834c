#pragma once

#include "ui/kit/BaseStatusBar.h"

#include <QTimer>

class QLabel;

/// Tells what the browser lists and what is selected.
class BrowserStatusBar : public BaseStatusBar {
    Q_OBJECT

public:
    explicit BrowserStatusBar(QWidget* parent = nullptr);

private:
    void showText();

    QLabel* const m_label;
    QTimer m_timer;
};
