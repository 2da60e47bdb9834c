/*
 * Keeps controls in step with one command and runs its action. Bound controls get the state at
 * once and then follow enabledChanged; clicks and accepted keys meet in execute(), which waits for
 * the event loop and runAfterGuiWait() before run() calls the action. So handleKey() answers
 * before the action has run, and run() has to look at the modal dialogs anew.
 */
#include "commands/Command.h"

#include "app/GuiWait.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QEvent>
#include <QLineEdit>
#include <QTimer>

namespace {
int nextSerial = 0;
}

Command::Command(CommandDefinition definition_)
    : definition(std::move(definition_))
    , serial(nextSerial++)
    , m_enabled(definition.initiallyEnabled) {}

void Command::setEnabled(bool enabled) {
    m_enabled = enabled;
    // Also when nothing changed: a menu entry may have been given a state of its own.
    Q_EMIT enabledChanged(enabled);
}

void Command::refresh() {
    if (definition.enabledPredicate)
        setEnabled(definition.enabledPredicate());
}

template <class Control>
void Command::bindState(Control* control) {
    control->setEnabled(m_enabled);
    connect(this, &Command::enabledChanged, control, &Control::setEnabled);
    if (definition.hideWhenDisabled) {
        connect(this, &Command::enabledChanged, control, &Control::setVisible);
        // Only hiding is done here: showing a widget that has no parent yet would open it as a
        // window.
        if (!m_enabled)
            control->setVisible(false);
    }
}

void Command::bindWidget(QWidget* widget) {
    bindState(widget);
    const QString keys = definition.hotkey.text();
    widget->setToolTip(keys.isEmpty() ? definition.tooltip
                                      : QStringLiteral("%1 (%2)").arg(definition.tooltip, keys));
    if (auto* const button = qobject_cast<QAbstractButton*>(widget)) {
        connect(button, &QAbstractButton::clicked, this, [this] { execute({}); });
        if (definition.setButtonText)
            button->setText(definition.title);
    }
}

void Command::bindAction(QAction* menuEntry, const CommandArgs& args) {
    bindState(menuEntry);
    menuEntry->setText(definition.title);
    connect(menuEntry, &QAction::triggered, this, [this, args] { execute(args); });
}

void Command::execute(const CommandArgs& args) {
    // The dialog is noted at the time of asking, for run() to compare with the one open by then.
    // With the command as context, the timer does nothing once the command is gone.
    QTimer::singleShot(0, this, [this, args, asker = QApplication::activeModalWidget()] {
        runAfterGuiWait([this, args, asker] { run(args, asker); });
    });
}

void Command::run(const CommandArgs& args, const QWidget* asker) {
    // The first click of a double click may have opened a question, which is to be answered first.
    const QWidget* const question = QApplication::activeModalWidget();
    if (question && question != asker)
        return;
    // The result is dropped: only a refusal after this point, by the action or a receiver of
    // act(), is to be reported below.
    catalogInstance().takeRefusedChange();
    const bool done = !definition.action || definition.action(args);
    Q_EMIT act();
    if (catalogInstance().takeRefusedChange())
        return UIStateService::instance().showNotification(
            "Not saved: the catalog can't be written — see the log");
    if (done && !definition.notice.isEmpty())
        UIStateService::instance().showNotification(definition.notice.toStdString());
}

bool Command::handleKey(int key, QEvent::Type type, ModifierSet held) {
    const bool press = type == QEvent::KeyPress;
    const bool inTextField = qobject_cast<QLineEdit*>(QApplication::focusWidget());
    // A press needs exactly the hotkey's modifiers, a release only its key: for Ctrl+Z with
    // fireOnRelease, letting go of Ctrl before Z still counts. In a text field ignoreInTextField
    // blocks both; outside one pressNeedsTextField blocks presses alone. The runnable predicate
    // comes last, so it is asked only for a key that fits.
    if (!m_enabled || !definition.hotkey.isSet() ||
        !(press ? definition.fireOnPress && definition.hotkey.matchesPress(key, held)
                : definition.fireOnRelease && definition.hotkey.matchesKey(key)) ||
        (inTextField ? definition.ignoreInTextField : press && definition.pressNeedsTextField) ||
        (definition.runnablePredicate && !definition.runnablePredicate()))
        return false;
    execute({});
    return true;
}
