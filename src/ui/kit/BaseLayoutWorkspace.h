#pragma once

#include <QHBoxLayout>
#include <QVBoxLayout>
#include <QWidget>

/// The skeleton of every screen: a row for the toolbar above three columns. A status bar ends the middle one.
class BaseLayoutWorkspace : public QWidget {
    Q_OBJECT

public:
    explicit BaseLayoutWorkspace(QWidget* parent = nullptr);

protected:
    QHBoxLayout* const topSection;
    QVBoxLayout* const leftColumn;
    QVBoxLayout* const centerColumn;
    QVBoxLayout* const rightColumn;
};
