#pragma once

#include "commands/CommandArgs.h"
#include "commands/Hotkey.h"

#include <string>

/// Finds commands by key and gives them the keyboard.
class CommandManager {
public:
    static CommandManager& instance();

    void execute(const std::string& key, const CommandArgs& arguments);

    /// Takes a Qt key code and QEvent::KeyPress or KeyRelease; true when a command handled it.
    bool handleKeyEvent(int key, int eventType);

    const ModifierSet& pressedModifiers() const { return m_pressedModifiers; }
    void resetModifiers() { m_pressedModifiers.clear(); }

private:
    CommandManager() = default;

    ModifierSet m_pressedModifiers;
};
