#pragma once

#include "commands/CommandArgs.h"
#include "commands/Hotkey.h"

#include <QEvent>
#include <QObject>
#include <functional>
#include <string>
#include <type_traits>

class QAction;

/// What a command does. It tells whether there was something to do and all of it was done; a function without
/// a result always does it. One without arguments doesn't need them.
class CommandAction {
public:
    CommandAction() = default;
    template <class Function>
    CommandAction(Function function)
        : m_run([function](const CommandArgs& args) {
            if constexpr (!std::is_invocable_v<Function, const CommandArgs&>)
                return done(function);
            else
                return done([&] { return function(args); });
        }) {}

    explicit operator bool() const { return static_cast<bool>(m_run); }
    bool operator()(const CommandArgs& args) const { return m_run(args); }

private:
    template <class Function>
    static bool done(Function function) {
        if constexpr (std::is_void_v<std::invoke_result_t<Function>>) {
            function();
            return true;
        } else
            return function();
    }

    std::function<bool(const CommandArgs&)> m_run;
};

namespace commands {
/// For tables, which stand outside of any class.
inline QString tr(const char* text) {
    return QObject::tr(text);
}
} // namespace commands

/// One row in the tables of commands.
struct CommandDefinition {
    /// One of ck.
    std::string key = {};
    QString title = {}; ///< in menus
    QString tooltip = {};
    Hotkey hotkey = {};

    // The line on the sheet of keyboard shortcuts; without a description there is none.
    std::string sheetGroup = {};
    QString sheetDescription = {};
    /// Shown in place of the key's name, a key for each word.
    QString sheetKeys = {};

    /// Whether a press counts only while a text field has the focus.
    bool pressNeedsTextField = false;
    /// Whether presses and releases don't count then.
    bool ignoreInTextField = false;
    bool fireOnPress = true;
    bool fireOnRelease = false;

    bool setButtonText = false;
    bool hideWhenDisabled = false;

    /// Until the first refresh; without a predicate, for good.
    bool initiallyEnabled = false;
    /// Asked at every publication, so it has to be quick.
    std::function<bool()> enabledPredicate = {};
    /// Asked when the hotkey is pressed.
    std::function<bool()> runnablePredicate = {};

    CommandAction action = {};
    /// Shown for a moment when the action has done its work.
    QString notice = {};
};

/// Something the user can do, from wherever: buttons, menu entries and keys run it and follow its state.
class Command : public QObject {
    Q_OBJECT

public:
    explicit Command(CommandDefinition definition_);

    bool isEnabled() const { return m_enabled; }
    void setEnabled(bool enabled);
    void refresh();

    /// The widget follows the command's state; a click on a button runs the command.
    void bindWidget(QWidget* widget);
    void bindAction(QAction* menuEntry, const CommandArgs& args);

    /// Runs the action on a later turn of the event loop.
    void execute(const CommandArgs& args);
    /// Runs the action if the key is meant for it.
    bool handleKey(int key, QEvent::Type type, ModifierSet held);

    const CommandDefinition definition;
    /// The place in the order of registration.
    const int serial;

Q_SIGNALS:
    /// After each execution.
    void act();
    void enabledChanged(bool enabled);

private:
    template <class Control>
    void bindState(Control* control);
    /// `asker` is the modal dialog in which the user asked for it.
    void run(const CommandArgs& args, const QWidget* asker);

    bool m_enabled;
};
