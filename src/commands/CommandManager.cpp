/*
 * Owns the commands by key and passes requests, state changes and keys on to them. Each
 * publication of the UI state or the edit settings makes the commands ask their predicates again.
 * A command has to be added before controls are bound or receivers connected to it, as an unknown
 * key is only logged.
 */
#include "commands/CommandManager.h"

#include "app/Log.h"
#include "app/UIStateService.h"
#include "engine/EditManager.h"

#include <QApplication>

CommandManager& CommandManager::instance() {
    static CommandManager manager;
    return manager;
}

CommandManager::CommandManager() {
    m_subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState&) { refresh(); });
    m_subscriptions +=
        EditManager::instance().subject_EditSettings.subscribe([this](const EditSettings&) { refresh(); });
}

void CommandManager::add(std::vector<CommandDefinition> definitions) {
    for (CommandDefinition& definition : definitions) {
        auto command = std::make_unique<Command>(std::move(definition));
        // Replacing a key destroys the old command and with it the connections to its controls,
        // which then no longer follow it.
        m_commands[command->definition.key] = std::move(command);
    }
}

Command* CommandManager::find(const std::string& key) const {
    const auto found = m_commands.find(key);
    if (found != m_commands.end())
        return found->second.get();
    Logger::log(LogLevel::Error, LogCategory::Commander, "Command not found:", key);
    return nullptr;
}

void CommandManager::execute(const std::string& key, const CommandArgs& args) {
    if (Command* const command = find(key))
        command->execute(args);
}

void CommandManager::addControl(const std::string& key, QWidget* control) {
    if (Command* const command = find(key))
        command->bindWidget(control);
}

void CommandManager::whenExecuted(const std::string& key, const QObject* receiver,
                                  std::function<void()> react) {
    if (Command* const command = find(key))
        QObject::connect(command, &Command::act, receiver, std::move(react));
}

void CommandManager::refresh() {
    for (const auto& [key, command] : m_commands)
        command->refresh();
}

bool CommandManager::haveKeyboard() const {
    const QWidget* const dialog = QApplication::activeModalWidget();
    // An open popup keeps the keys from commands, and so does a modal dialog other than the shared
    // one. When that one is destroyed, the QPointer turns null and matches no dialog.
    return !QApplication::activePopupWidget() && (!dialog || dialog == m_commandDialog);
}

bool CommandManager::handleKeyEvent(int key, QEvent::Type type) {
    if (!haveKeyboard())
        return false;
    bool handled = false;
    // Each command is asked, also after one took the key, so several can share it. Their actions
    // are only queued here and can't change the map during the loop.
    for (const auto& [id, command] : m_commands)
        handled |= command->handleKey(key, type, m_pressedModifiers);
    return handled;
}
