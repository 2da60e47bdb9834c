#pragma once

#include "app/Subject.h"

#include <QWidget>

/// The left column: the folders or the projects, or nothing.
class FunctionPanel_Browser : public QWidget {
    Q_OBJECT

public:
    explicit FunctionPanel_Browser(QWidget* parent = nullptr);

private:
    Subscriptions m_subscriptions;
};

class DirBrowserPanel : public QWidget {
    Q_OBJECT

public:
    explicit DirBrowserPanel(QWidget* parent = nullptr);

private:
    Subscriptions m_subscriptions;
};

class ProjectPanel : public QWidget {
    Q_OBJECT

public:
    explicit ProjectPanel(QWidget* parent = nullptr);
};
