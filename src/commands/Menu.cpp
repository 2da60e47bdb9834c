/*
 * Turns lists of MenuEntry into Qt menus. addEntries() makes the lines, each tied to a command, an
 * action of its own or a submenu built the same way. popupContextMenu() shows such a menu and
 * waits until it closes, while addToMenuBar() keeps one and refills it at each opening.
 */
#include "commands/Menu.h"

#include "commands/CommandManager.h"

#include <QMenuBar>
#include <QPointer>

namespace {
/// Lies over a widget while a menu acts on it, and goes with the widget if that goes first.
class ContextTargetFrame {
public:
    explicit ContextTargetFrame(QWidget* target)
        : m_frame(new QWidget(target)) {
        m_frame->setObjectName(QStringLiteral("ContextTargetFrame"));
        m_frame->setAttribute(Qt::WA_StyledBackground);
        m_frame->setAttribute(Qt::WA_TransparentForMouseEvents);
        m_frame->resize(target->size());
        m_frame->show();
    }
    ContextTargetFrame(ContextTargetFrame&&) = default;
    // Null if the target went first and took the frame along; then there is nothing to delete.
    ~ContextTargetFrame() { delete m_frame; }

private:
    QPointer<QWidget> m_frame;
};
} // namespace

Menu::Menu(const std::vector<MenuEntry>& entries, QWidget* parent)
    : QMenu(parent) {
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint);
    addEntries(entries);
}

void Menu::addEntries(const std::vector<MenuEntry>& entries) {
    for (const MenuEntry& entry : entries) {
        // Hidden entries are not looked up, so only a visible one with an unknown key leaves a
        // line in the log.
        Command* const command = entry.command.empty() || !entry.visible
                                     ? nullptr
                                     : CommandManager::instance().find(entry.command);
        if (!entry.visible || (!command && !entry.command.empty()))
            continue;
        if (!entry.submenu.empty()) {
            // A submenu whose own entries were all left out is not added.
            if (auto* const submenu = new Menu(entry.submenu, this); !submenu->isEmpty())
                addMenu(submenu)->setText(entry.title);
            continue;
        }
        QAction* const line = addAction(QString());
        if (command)
            command->bindAction(line, entry.args);
        else if (entry.action)
            connect(line, &QAction::triggered, this, entry.action);
        else
            line->setSeparator(true);
        // The entry's own title and state come after bindAction(), which sets those of the
        // command; the other way round they would be lost.
        if (!entry.title.isEmpty())
            line->setText(entry.title);
        if (entry.enabled)
            line->setEnabled(*entry.enabled);
        if (entry.checked) {
            line->setCheckable(true);
            line->setChecked(*entry.checked);
        }
        line->setMenuRole(entry.role);
    }
}

void Menu::showEvent(QShowEvent* event) {
    QMenu::showEvent(event);
    // Without a compositor, what is transparent would be black.
    setMask(grab().mask());
}

void popupContextMenu(const QWidget* owner, const QPoint& globalPosition,
                      const std::vector<MenuEntry>& entries, const std::vector<QWidget*>& marked) {
    // The frames stay until exec() has returned and this function ends.
    const std::vector<ContextTargetFrame> frames(marked.begin(), marked.end());
    // The window stays when its lists change, and gives the menu its style.
    const QPointer menu(new Menu(entries, owner->window()));
    menu->exec(globalPosition);
    // Null if the window was destroyed while the menu was open and took it along.
    delete menu;
}

void addToMenuBar(QMenuBar* menuBar, const QString& title, std::function<std::vector<MenuEntry>()> entries) {
    auto* const menu = new Menu(entries(), menuBar);
    menu->setTitle(title);
    QObject::connect(menu, &QMenu::aboutToShow, menu, [menu, entries] {
        // The old lines are deleted, and their connections to commands with them.
        menu->clear();
        menu->addEntries(entries());
    });
    menuBar->addMenu(menu);
}
