#pragma once

#include "ui/BaseLayoutWorkspace.h"

/// The browser's screen.
class BrowserWorkspace : public BaseLayoutWorkspace {
    Q_OBJECT

public:
    explicit BrowserWorkspace(QWidget* parent = nullptr);
};
