#pragma once

#include "app/Subject.h"

#include <QHBoxLayout>
#include <QWidget>

/// The strip at the top of a screen. Toolbars put their controls into its three sections.
class BaseToolbar : public QWidget {
    Q_OBJECT

public:
    explicit BaseToolbar(QWidget* parent = nullptr);

protected:
    QHBoxLayout* const leftSection;
    QHBoxLayout* const centerSection;
    QHBoxLayout* const rightSection;
    Subscriptions subscriptions;
};
