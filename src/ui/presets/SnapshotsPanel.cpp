/*
 * Puts a header with two command buttons above the list of snapshots.
 */
#include "ui/presets/SnapshotsPanel.h"

#include "app/CommandKeys.h"
#include "commands/CommandManager.h"
#include "ui/kit/Tool.h"
#include "ui/presets/SnapshotList.h"

SnapshotsPanel::SnapshotsPanel(QWidget* parent)
    : QWidget(parent) {
    // The last argument makes the panel one that can't be folded, so only its header shows.
    auto* const tool = new Tool(StylingCode::Single, tr("Snapshots"), "Snapshots Tool", false);
    tool->header->resetButton->hide();
    tool->header->onOffSwitch->hide();
    // The first element names std::pair so that the type of the list can be deduced; the second is
    // converted to it. As each button goes in leftmost, add ends up left of delete.
    for (const auto& [icon, command] : {std::pair("deleteButton", ck::editor::tools::DeleteSnapshot_Selected),
                                        {"addButton", ck::editor::tools::AddSnapshot}}) {
        auto* const button = new IconButton("iconButton22", icon);
        tool->header->insertWidget(button);
        CommandManager::instance().addControl(command, button);
    }

    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(4);
    layout->addWidget(tool);
    layout->addWidget(new SnapshotList, 1);
}
