#pragma once

#include "commands/CommandArgs.h"
#include "commands/Hotkey.h"

#include <string>

class QAbstractButton;
class QObject;

/// Finds commands by key and gives them the keyboard.
class CommandManager {
public:
    static CommandManager& instance();

    void execute(const std::string& key, const CommandArgs& arguments);

    /// Lets the button run the command and follow its state, and calls the receiver's slot, given by SLOT(),
    /// each time the command runs. Either may be null.
    void addControl(const std::string& key, QAbstractButton* button, QObject* receiver = nullptr,
                    const char* slot = nullptr);

    /// Takes a Qt key code and QEvent::KeyPress or KeyRelease; true when a command handled it.
    bool handleKeyEvent(int key, int eventType);

    const ModifierSet& pressedModifiers() const { return m_pressedModifiers; }
    void resetModifiers() { m_pressedModifiers.clear(); }

private:
    CommandManager() = default;

    ModifierSet m_pressedModifiers;
};
