#pragma once

#include "app/Subject.h"
#include "ui/kit/Controls.h"

/// The right column: the edit tools in the order of the film chain.
class ToolsPanel final : public ScrollArea {
    Q_OBJECT

public:
    explicit ToolsPanel(QWidget* parent = nullptr);

private:
    Subscriptions m_subscriptions;
};
