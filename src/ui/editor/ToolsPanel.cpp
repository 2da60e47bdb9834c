#include "ui/editor/ToolsPanel.h"

#include "app/UIStateService.h"

ToolsPanel::ToolsPanel(QWidget* parent)
    : ScrollArea(parent) {
    hide();
}
