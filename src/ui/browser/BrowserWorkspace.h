/*
 * Declares the workspace that the browser's widgets are placed in.
 */
#pragma once

#include "ui/kit/BaseLayoutWorkspace.h"

/// The browser's screen.
class BrowserWorkspace : public BaseLayoutWorkspace {
    Q_OBJECT

public:
    explicit BrowserWorkspace(QWidget* parent = nullptr);
};
