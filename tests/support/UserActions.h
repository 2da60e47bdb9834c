#pragma once

#include <QApplication>
#include <QMenu>
#include <QTest>
#include <QTimer>
#include <functional>
#include <gtest/gtest.h>

// What a person does with windows, dialogs and menus.

/// Shows the window and gives it the keyboard, for which the test display has no window manager.
inline void showActive(QWidget& window) {
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
}

/// Does something with the next menu or modal dialog. Each runs an event loop of its own, so this is said
/// before it opens.
inline void whenOpened(std::function<void(QWidget&)> act) {
    auto* const timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, timer, [timer, act] {
        QWidget* const popup = QApplication::activePopupWidget();
        QWidget* const opened = popup ? popup : QApplication::activeModalWidget();
        if (!opened)
            return;
        timer->stop();
        timer->deleteLater();
        act(*opened);
    });
    timer->start(1);
}

inline QStringList entriesOf(const QWidget& menu) {
    QStringList texts;
    for (const QAction* entry : menu.actions())
        texts << entry->text();
    return texts;
}

/// Picks an entry of an open menu, which closes it.
inline void choose(QWidget& menu, const QString& text) {
    for (QAction* entry : menu.actions())
        if (entry->text() == text) {
            static_cast<QMenu&>(menu).setActiveAction(entry);
            QTest::keyClick(&menu, Qt::Key_Return);
            return;
        }
    ADD_FAILURE() << "no entry " << text.toStdString();
    menu.close();
}
