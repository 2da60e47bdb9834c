/*
 * Adds an optional checkbox to the confirmation, whose state the caller reads from
 * removeFromProjects.
 */
#include "ui/browser/ConfirmTrashDialog.h"

#include <QCheckBox>

ConfirmTrashDialog::ConfirmTrashDialog(const QString& question, bool offerRemoval, QWidget* parent)
    : ConfirmDialog(question, {}, {}, parent) {
    // Without the offer, removeFromProjects keeps its default of false.
    if (!offerRemoval)
        return;
    auto* const removal = new QCheckBox(tr("Also remove images from projects"));
    contentLayout->addSpacing(24);
    contentLayout->addWidget(removal);
    connect(removal, &QCheckBox::toggled, this, [this](bool on) { removeFromProjects = on; });
}
