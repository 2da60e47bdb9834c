#pragma once

#include <QApplication>

/// Routes every event before the toolkit delivers it: the commands get the keyboard before any widget does.
class OrvitoneApp final : public QApplication {
public:
    OrvitoneApp(int& argc, char** argv);

    bool notify(QObject* receiver, QEvent* event) override;

private:
    bool route(QObject* receiver, QEvent* event);
};
