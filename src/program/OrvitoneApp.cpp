#include "program/OrvitoneApp.h"

#include "app/Log.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "ui/MainWindow.h"
#include "ui/kit/TextEdit.h"

#include <QDebug>
#include <QFileOpenEvent>
#include <QKeyEvent>
#include <QLabel>

namespace {
void openFile(const QFileOpenEvent& event) {
    if (event.file().isEmpty())
        qWarning() << "FileOpenEvent received with an empty filename.";
    else if (auto* window = qobject_cast<MainWindow*>(UIStateService::instance().mainWindow())) {
        window->queueFileOpen(event.file().toStdString());
        qDebug() << "FileOpenEvent handled for file:" << event.file();
    } else
        qWarning() << "MainWindow not available to handle FileOpenEvent";
}

/// Dialogs keep the keyboard to themselves; the fullscreen preview shares it.
bool eventRoutingActive() {
    const QWidget* const window = UIStateService::instance().mainWindow();
    return (QApplication::activeWindow() == window && window->isEnabled()) ||
           uiState().workspace == workspace::fullscreenPreview;
}

/// Keys that are meant for commands would still go to the field.
void endEditOnOutsideClick(const QMouseEvent& press) {
    QWidget* const focused = QApplication::focusWidget();
    const QWidget* const clicked = QApplication::widgetAt(press.globalPosition().toPoint());
    if (!clicked || clicked == focused)
        return;
    if (auto* const text = qobject_cast<TextEdit*>(focused))
        text->deactivate();
    else if (qobject_cast<QLineEdit*>(focused) && !qobject_cast<const QLineEdit*>(clicked) &&
             clicked->window() == focused->window())
        focused->clearFocus();
}

/// True when a command took the key.
bool dispatchKeyToCommands(const QKeyEvent& event, bool commandsListen) {
    if (event.isAutoRepeat() || (event.type() != QEvent::KeyPress && event.type() != QEvent::KeyRelease))
        return false;
    CommandManager& commands = CommandManager::instance();
    commands.setPressedModifiers(modifiersOf(event.modifiers()));
    return commandsListen && commands.handleKeyEvent(event.key(), event.type());
}
} // namespace

OrvitoneApp::OrvitoneApp(int& argc, char** argv)
    : QApplication(argc, argv) {
    Logger::instance().writeSessionBanner();
    Logger::log(LogLevel::Info, LogCategory::App, "Orvitone app constructing");
}

bool OrvitoneApp::notify(QObject* receiver, QEvent* event) {
    try {
        return route(receiver, event);
    } catch (const std::exception& error) {
        qCritical() << "Exception caught in notify:" << error.what();
    } catch (...) {
        qCritical() << "Unknown exception caught in notify.";
    }
    return false;
}

bool OrvitoneApp::route(QObject* receiver, QEvent* event) {
    if (event->type() == QEvent::FileOpen) {
        openFile(*static_cast<QFileOpenEvent*>(event));
        return true;
    }
    // Messages of the start-up need no commands, and these would bring the whole editing engine along.
    if (!UIStateService::instance().mainWindow())
        return QApplication::notify(receiver, event);
    if (event->type() == QEvent::ApplicationDeactivate)
        CommandManager::instance().setPressedModifiers({});

    // The toolkit sends a key or click to the window first, and from there once more to the widget.
    if (receiver->isWidgetType()) {
        // Names of files and presets in tool tips are no HTML.
        if (event->type() == QEvent::Polish && receiver->inherits("QTipLabel"))
            static_cast<QLabel*>(receiver)->setTextFormat(Qt::PlainText);
        const bool active = eventRoutingActive();
        if (active && event->type() == QEvent::ToolTip && !uiState().settings.tooltips)
            return true;
        if (active && event->type() == QEvent::MouseButtonPress)
            endEditOnOutsideClick(*static_cast<QMouseEvent*>(event));
        if (event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
            // Menus and open lists are steered by the same keys; some of them have closed by now.
            const bool isOfPopup = static_cast<QWidget*>(receiver)->window()->windowType() == Qt::Popup;
            const bool commandsListen = active && !isOfPopup;
            if (dispatchKeyToCommands(*static_cast<QKeyEvent*>(event), commandsListen))
                return true;
        }
    }
    return QApplication::notify(receiver, event);
}
