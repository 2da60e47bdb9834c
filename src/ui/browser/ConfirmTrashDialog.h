#pragma once

#include "ui/dialogs/Dialogs.h"

/// Asks whether images shall go to the bin.
class ConfirmTrashDialog : public ConfirmDialog {
    Q_OBJECT

public:
    ConfirmTrashDialog(const QString& question, bool offerRemoval, QWidget* parent = nullptr);

    /// Whether they shall leave their projects too.
    bool removeFromProjects = false;
};
