/*
 * Lays out two captioned text fields above an Ok and a Cancel button. Callers read the fields back
 * through the getters, which work for as long as the dialog object exists.
 */
#include "ui/dialogs/PresetInfoDialog.h"

#include <QLineEdit>

PresetInfoDialog::PresetInfoDialog(const QString& presetName, const QString& authorName, QWidget* parent)
    : BaseDialog(parent) {
    setWindowTitle(tr("Film Preset"));
    m_presetName = addField(tr("Film Preset name:"), presetName);
    m_presetName->selectAll(); // what is proposed is seldom kept
    contentLayout->addSpacing(20);
    m_authorName = addField(tr("Author name:"), authorName);
    connect(addDefaultButton(tr("Ok")), &QPushButton::clicked, this, &PresetInfoDialog::accept);
    connect(addButton(tr("Cancel")), &QPushButton::clicked, this, &PresetInfoDialog::reject);
}

QLineEdit* PresetInfoDialog::addField(const QString& caption, const QString& text) {
    auto* const field = new QLineEdit(text);
    contentLayout->addWidget(new QLabel(caption));
    contentLayout->addSpacing(10);
    contentLayout->addWidget(field);
    return field;
}

// Gives the text as it stands at the call, neither trimmed nor checked for being empty.
QString PresetInfoDialog::presetName() const {
    return m_presetName->text();
}

QString PresetInfoDialog::authorName() const {
    return m_authorName->text();
}
