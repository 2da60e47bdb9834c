/*
 * Builds small modal dialogs on a shared base and wraps them in functions that block until the
 * user answers. BaseDialog lays out texts above buttons and turns Return and Escape into the
 * virtual accept() and reject(), so a derived class can record how it was closed. The functions
 * run a dialog with exec() over the window in front and, where there is an answer, read it from
 * the dialog before that goes out of scope.
 */
#include "ui/dialogs/Dialogs.h"

#include "app/Paths.h"
#include "app/StyleSheet.h"

#include <QApplication>
#include <QDir>
#include <QKeyEvent>
#include <QLabel>

BaseDialog::BaseDialog(QWidget* parent)
    : QDialog(parent)
    , contentLayout(new QVBoxLayout)
    , buttonLayout(new QHBoxLayout) {
    setWindowTitle(QString::fromStdString(appDisplayName()));
    setStyleSheet(appStyleSheet());
    setProperty("utilityToolBody", true);
    setFixedWidth(600);

    auto* const mainLayout = new QVBoxLayout(this);
    mainLayout->addLayout(contentLayout);
    mainLayout->addLayout(buttonLayout);
    contentLayout->setContentsMargins(20, 20, 20, 20);
    buttonLayout->setContentsMargins(20, 20, 20, 0);
    buttonLayout->setAlignment(Qt::AlignCenter);
}

void BaseDialog::accept() {
    accepted = true;
    QDialog::accept();
}

void BaseDialog::reject() {
    accepted = false;
    QDialog::reject();
}

// Keys aren't passed on to QDialog, so its own handling of them doesn't apply: with rejectOnEscape
// off, Escape does nothing. Key_Enter is the one on the keypad.
void BaseDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape && rejectOnEscape)
        reject();
    else if ((event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) && acceptOnEnter)
        accept();
}

// The larger height wins: 180 computed and 230 needed at this width gives 230, while 150 needed
// keeps 180.
void BaseDialog::showEvent(QShowEvent* event) {
    // Wrapped texts may need more than the height that was computed without knowing the width.
    setFixedHeight(std::max(height(), layout()->totalHeightForWidth(width())));
    QDialog::showEvent(event); // moves it over its parent
}

void BaseDialog::addText(const QString& text) {
    auto* const label = new QLabel(text);
    // Keeps Qt from taking a text for rich text, so angle brackets show as typed.
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    contentLayout->addWidget(label);
}

QPushButton* BaseDialog::addButton(const QString& text) {
    auto* const button = new QPushButton(text);
    button->setFixedWidth(150);
    // Return and Enter belong to the dialog, whichever button has the focus.
    button->setAutoDefault(false);
    buttonLayout->addWidget(button);
    return button;
}

QPushButton* BaseDialog::addDefaultButton(const QString& text) {
    QPushButton* const button = addButton(text);
    // Only the look changes, for style sheet rules on this class. Return reaches accept() through
    // keyPressEvent(), not through a click on this button.
    button->setProperty("class", QStringLiteral("blue"));
    return button;
}

MessageDialog::MessageDialog(const QString& text, QWidget* parent)
    : BaseDialog(parent) {
    addText(text);
    connect(addButton(tr("OK")), &QPushButton::clicked, this, &MessageDialog::accept);
}

ConfirmDialog::ConfirmDialog(const QString& text, const QString& yesText, const QString& noText,
                             QWidget* parent)
    : BaseDialog(parent) {
    addText(text);
    connect(addButton(noText.isEmpty() ? tr("No") : noText), &QPushButton::clicked, this,
            &ConfirmDialog::reject);
    connect(addDefaultButton(yesText.isEmpty() ? tr("Yes") : yesText), &QPushButton::clicked, this,
            &ConfirmDialog::accept);
}

StringEditDialog::StringEditDialog(const QString& prompt, const QString& text, QWidget* parent)
    : BaseDialog(parent)
    , m_edit(new QLineEdit(text)) {
    addText(prompt);
    contentLayout->addWidget(m_edit);
    m_edit->selectAll();
    m_edit->setFocus();
    connect(addButton(tr("Cancel")), &QPushButton::clicked, this, &StringEditDialog::reject);
    connect(addDefaultButton(tr("Ok")), &QPushButton::clicked, this, &StringEditDialog::accept);
}

ChoicesDialog::ChoicesDialog(const QString& text, const QStringList& choices, QWidget* parent)
    : BaseDialog(parent) {
    addText(text);
    for (int i = 0; i < choices.size(); ++i) {
        // With three choices, buttons 0 and 1 are plain and 2 is marked. done() goes past
        // accept(), so a click sets choice and leaves acceptedByKey false.
        const bool isLast = i == choices.size() - 1;
        QPushButton* const button = isLast ? addDefaultButton(choices[i]) : addButton(choices[i]);
        connect(button, &QPushButton::clicked, this, [this, i] {
            result.choice = i;
            done(Accepted);
        });
    }
}

// Reached by Return or Enter. choice stays -1, so the caller has to map this to the last choice
// itself.
void ChoicesDialog::accept() {
    result.acceptedByKey = true;
    BaseDialog::accept();
}

void ChoicesDialog::reject() {
    result.cancelled = true;
    BaseDialog::reject();
}

void centerWidgetOver(QWidget* window, const QWidget* reference) {
    if (!window || !reference)
        return;
    // The window is moved in screen coordinates, so the reference has to be a top-level window. A
    // 540 x 640 window over a 1000 x 800 one at (100, 100) goes to (330, 180).
    QRect place = window->rect();
    place.moveCenter(reference->geometry().center());
    window->move(place.topLeft());
}

/// What the user looks at.
static QWidget* windowInFront() {
    // Null while no window of the program is active; then the main window is the parent.
    QWidget* const active = QApplication::activeWindow();
    return active ? active : UIStateService::instance().mainWindow();
}

void showMessage(const QString& text) {
    MessageDialog(text, windowInFront()).exec();
}

void showErrorMessage(const QString& text) {
    MessageDialog dialog(text, windowInFront());
    dialog.setWindowTitle(QObject::tr("Error"));
    dialog.exec();
}

bool askConfirmation(const QString& text, const QString& yesText, const QString& noText) {
    ConfirmDialog dialog(text, yesText, noText, windowInFront());
    dialog.setWindowTitle(QObject::tr("Confirmation"));
    dialog.exec();
    // Closing the dialog by Escape or its title bar counts as no.
    return dialog.accepted;
}

QString startFolder(const std::string& last) {
    return last.empty() ? QDir::homePath() : QString::fromStdString(last);
}

std::optional<QString> askText(const QString& title, const QString& prompt, const QString& text) {
    StringEditDialog dialog(prompt, text, windowInFront());
    dialog.setWindowTitle(title);
    dialog.exec();
    // Accepting an empty line gives an empty string, which differs from the nullopt of a cancel.
    return dialog.accepted ? std::optional(dialog.text()) : std::nullopt;
}

ChoiceResult askChoices(const QString& text, const QStringList& choices) {
    ChoicesDialog dialog(text, choices, windowInFront());
    dialog.setWindowTitle(QObject::tr("Confirmation"));
    dialog.exec();
    return dialog.result;
}

bool askFilmProfilesUpdate() {
    ConfirmDialog dialog(
        QObject::tr("Orvitone Film Profiles need to be updated.\n\nPlease update now or use the "
                    "‘Update Film Profiles’ button in the Orvitone Preferences later."),
        QObject::tr("Update now"), QObject::tr("Later"), windowInFront());
    dialog.setWindowTitle(QObject::tr("Film Profiles Update"));
    dialog.exec();
    return dialog.accepted;
}
