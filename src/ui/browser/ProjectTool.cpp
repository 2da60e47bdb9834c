#include "ui/browser/ProjectTool.h"

#include "app/CommandKeys.h"
#include "commands/CommandManager.h"

ProjectTool::ProjectTool(StylingCode place)
    : Tool(place, tr("Projects"), "Projects Tool", false) {
    header->onOffSwitch->hide();
    header->resetButton->hide();
    for (const auto& [icon, command] :
         {std::pair{"deleteButton", ck::browser::catalog::DeleteProject_Selected},
          {"addButton", ck::browser::catalog::AddProject}}) {
        auto* const button = new IconButton("iconButton22", icon);
        header->insertWidget(button);
        CommandManager::instance().addControl(command, button);
    }
}
