#pragma once

#include "app/Names.h"
#include "ui/MainWindow.h"
#include "ui/browser/BrowserWorkspace.h"
#include "ui/editor/EditorWorkspace.h"

/// The main window with browser and editor, which all tests of a program share.
inline MainWindow& programWindow() {
    static auto* const window = [] {
        auto* const made = new MainWindow;
        made->show();
        made->addScreen(new BrowserWorkspace, {workspace::browser, workspace::fullscreenPreview});
        made->addScreen(new EditorWorkspace, {workspace::editor});
        made->initialize();
        made->setGeometry(0, 0, 1300, 900);
        return made;
    }();
    return *window;
}
