/*
 * Assembles the browser's screen by placing toolbar, function panel, image list and status bar
 * into the sections of the base class.
 */
#include "ui/browser/BrowserWorkspace.h"

#include "ui/browser/BrowserImageList.h"
#include "ui/browser/BrowserStatusBar.h"
#include "ui/browser/BrowserToolbar.h"
#include "ui/browser/FunctionPanel_Browser.h"

BrowserWorkspace::BrowserWorkspace(QWidget* parent)
    : BaseLayoutWorkspace(parent) {
    topSection->addWidget(new BrowserToolbar);
    leftColumn->addWidget(new FunctionPanel_Browser);
    // The stretch gives the list the height that the status bar leaves.
    centerColumn->addWidget(new BrowserImageList, 1);
    centerColumn->addWidget(new BrowserStatusBar);
}
