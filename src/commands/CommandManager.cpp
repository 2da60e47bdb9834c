#include "commands/CommandManager.h"

#include "app/Log.h"

#include <QEvent>

CommandManager& CommandManager::instance() {
    static CommandManager manager;
    return manager;
}

void CommandManager::execute(const std::string& key, const CommandArgs&) {
    Logger::log(LogLevel::Error, LogCategory::Commander, "Unknown command:", key);
}

void CommandManager::addControl(const std::string& key, QAbstractButton*, QObject*, const char*) {
    Logger::log(LogLevel::Error, LogCategory::Commander, "Unable to add control - command not found", key);
}

bool CommandManager::handleKeyEvent(int key, int eventType) {
    if (const auto modifier = modifierBitForKey(key)) {
        if (eventType == QEvent::KeyPress)
            m_pressedModifiers.insert(*modifier);
        else
            m_pressedModifiers.erase(*modifier);
    }
    return false;
}
