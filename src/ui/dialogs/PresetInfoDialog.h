#pragma once

#include "ui/dialogs/Dialogs.h"

class QLineEdit;

/// Asks for the names of a film preset and its author.
class PresetInfoDialog : public BaseDialog {
    Q_OBJECT

public:
    PresetInfoDialog(const QString& presetName, const QString& authorName, QWidget* parent = nullptr);

    QString presetName() const;
    QString authorName() const;

private:
    QLineEdit* addField(const QString& caption, const QString& text);

    QLineEdit* m_presetName;
    QLineEdit* m_authorName;
};
