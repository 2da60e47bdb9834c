#pragma once

#include "app/UIStateService.h"

#include <QDialog>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>
#include <optional>

/// The frame of the program's small modal dialogs: content above a row of buttons.
class BaseDialog : public QDialog {
    Q_OBJECT

public:
    explicit BaseDialog(QWidget* parent = nullptr);

    void accept() override;
    void reject() override;

    /// How the dialog was last closed.
    bool accepted = false;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void showEvent(QShowEvent* event) override;

    void addText(const QString& text);
    QPushButton* addButton(const QString& text);
    /// The one that Return stands for.
    QPushButton* addDefaultButton(const QString& text);

    QVBoxLayout* const contentLayout;
    QHBoxLayout* const buttonLayout;
    bool acceptOnEnter = true;
    bool rejectOnEscape = true;
};

class MessageDialog : public BaseDialog {
    Q_OBJECT

public:
    explicit MessageDialog(const QString& text, QWidget* parent = nullptr);
};

class ConfirmDialog : public BaseDialog {
    Q_OBJECT

public:
    /// Empty captions stand for "Yes" and "No".
    explicit ConfirmDialog(const QString& text, const QString& yesText = {}, const QString& noText = {},
                           QWidget* parent = nullptr);
};

/// Asks for a line of text.
class StringEditDialog : public BaseDialog {
    Q_OBJECT

public:
    StringEditDialog(const QString& prompt, const QString& text, QWidget* parent = nullptr);

    QString text() const { return m_edit->text(); }

private:
    QLineEdit* const m_edit;
};

struct ChoiceResult {
    int choice = -1;
    /// Return or Enter instead of a choice: the last one is meant, which is marked.
    bool acceptedByKey = false;
    bool cancelled = false;
};

class ChoicesDialog : public BaseDialog {
    Q_OBJECT

public:
    explicit ChoicesDialog(const QString& text, const QStringList& choices, QWidget* parent = nullptr);

    void accept() override;
    void reject() override;

    ChoiceResult result;
};

/// Moves a window to the middle of another one.
void centerWidgetOver(QWidget* window, const QWidget* reference);

/// Shows a dialog beside the main window, made of the arguments and the window, or brings forward the one of
/// its type that is open.
template <class Dialog, class... Args>
void showOnce(const Args&... args) {
    QWidget* const mainWindow = UIStateService::instance().mainWindow();
    auto* dialog = mainWindow ? mainWindow->findChild<Dialog*>() : nullptr;
    if (!dialog) {
        dialog = new Dialog(args..., mainWindow);
        dialog->setAttribute(Qt::WA_DeleteOnClose);
        centerWidgetOver(dialog, mainWindow);
        dialog->show();
    }
    dialog->raise();
    dialog->activateWindow();
}

// Each shows its dialog and returns when it is closed.

void showMessage(const QString& text);
void showErrorMessage(const QString& text);
bool askConfirmation(const QString& text, const QString& yesText = {}, const QString& noText = {});
/// Nothing when the user cancels.
std::optional<QString> askText(const QString& title, const QString& prompt, const QString& text);
ChoiceResult askChoices(const QString& text, const QStringList& choices);

/// Offers to download film profiles; true when the user wants that now.
bool askFilmProfilesUpdate();

/// Where a dialog for files begins: the user's own folder before there is a last one.
QString startFolder(const std::string& last);
