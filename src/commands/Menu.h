#pragma once

#include "commands/CommandArgs.h"

#include <QAction>
#include <QMenu>
#include <functional>
#include <optional>
#include <string>
#include <vector>

class QMenuBar;

/// One line of a menu: a command, an action of its own, or a menu below it. An empty one is a separator.
struct MenuEntry {
    /// One of ck. The entry takes its title and state from the command, and is left out while there is none.
    std::string command = {};
    CommandArgs args = {};
    /// In place of a command. Runs at once.
    std::function<void()> action = {};
    std::vector<MenuEntry> submenu = {};

    QString title = {};
    bool visible = true;
    /// In place of the command's state, until that changes.
    std::optional<bool> enabled = {};
    /// For an entry with a check mark.
    std::optional<bool> checked = {};
    QAction::MenuRole role = QAction::TextHeuristicRole;
};

/// Has the round corners that the style sheets ask for.
class Menu : public QMenu {
    Q_OBJECT

public:
    Menu(const std::vector<MenuEntry>& entries, QWidget* parent);

    void addEntries(const std::vector<MenuEntry>& entries);

protected:
    void showEvent(QShowEvent* event) override;
};

/// Opens a menu at a place of the screen and returns when it was closed. Meanwhile the marked widgets wear a
/// frame. The owner may be gone then, as lists rebuild themselves at any time: touch nothing of it
/// afterwards.
void popupContextMenu(const QWidget* owner, const QPoint& globalPosition,
                      const std::vector<MenuEntry>& entries, const std::vector<QWidget*>& marked = {});

/// Adds a menu whose entries are made anew each time it opens.
void addToMenuBar(QMenuBar* menuBar, const QString& title, std::function<std::vector<MenuEntry>()> entries);
