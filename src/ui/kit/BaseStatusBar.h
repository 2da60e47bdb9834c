#pragma once

#include "app/Subject.h"
#include "ui/kit/Controls.h"

#include <QHBoxLayout>

/// The strip at the bottom of a screen: information on the left, a close button at the right end.
class BaseStatusBar : public QWidget {
    Q_OBJECT

public:
    explicit BaseStatusBar(QWidget* parent = nullptr);

protected:
    QHBoxLayout* const mainLayout;
    QHBoxLayout* const leftSection;
    /// A stretch, then the close button.
    QHBoxLayout* const rightSection;
    IconButton* const closeButton;
    Subscriptions subscriptions;
};
