#pragma once

#include "app/Subject.h"
#include "commands/Command.h"

#include <QPointer>
#include <QWidget>
#include <memory>
#include <unordered_map>

/// Finds the program's commands by key and gives them the keyboard. For the GUI thread.
class CommandManager {
public:
    static CommandManager& instance();

    /// In the order that the sheet of keyboard shortcuts shows. A key that exists already gets the new
    /// command.
    void add(std::vector<CommandDefinition> definitions);
    const std::unordered_map<std::string, std::unique_ptr<Command>>& commands() const { return m_commands; }
    /// Null, and a line in the log, for an unknown key.
    Command* find(const std::string& key) const;

    /// Runs the command on a later turn of the event loop.
    void execute(const std::string& key, const CommandArgs& args = {});
    /// The control gets the command's tool tip and follows its state; a button runs it too.
    void addControl(const std::string& key, QWidget* control);
    /// Calls the function after each execution of the command, as long as the receiver lives.
    void whenExecuted(const std::string& key, const QObject* receiver, std::function<void()> react);

    /// Asks all commands anew whether they can run. Happens by itself after each publication of the UI state
    /// or the edit settings.
    void refresh();

    /// Takes a Qt key code; true when a command handled it.
    bool handleKeyEvent(int key, QEvent::Type type);
    /// As the latest key event tells them: what is pressed can be released where the program doesn't see it.
    void setPressedModifiers(ModifierSet held) { m_pressedModifiers = held; }
    ModifierSet pressedModifiers() const { return m_pressedModifiers; }
    /// Dialogs keep the keyboard to themselves; this one lives on commands.
    void shareKeyboardWith(const QWidget* dialog) { m_commandDialog = dialog; }

private:
    CommandManager();
    bool haveKeyboard() const;

    std::unordered_map<std::string, std::unique_ptr<Command>> m_commands;
    ModifierSet m_pressedModifiers;
    QPointer<const QWidget> m_commandDialog;
    Subscriptions m_subscriptions;
};
