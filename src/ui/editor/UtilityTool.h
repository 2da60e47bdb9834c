#pragma once

#include "app/Subject.h"
#include "ui/kit/Controls.h"

#include <QHBoxLayout>
#include <QLabel>

class UtilityToolHeader : public QWidget {
    Q_OBJECT

public:
    explicit UtilityToolHeader(QWidget* parent = nullptr);

    QHBoxLayout* const leftSection;
    QLabel* const titleLabel;
    IconButton* const closeButton;
};

class UtilityToolBody : public QWidget {
    Q_OBJECT

public:
    explicit UtilityToolBody(QWidget* content);
};

/// A panel of the strip below the canvas: a header with a title and a close button, and the content. The
/// button runs the command that hides the panel.
class UtilityTool : public QWidget {
    Q_OBJECT

public:
    UtilityTool(QWidget* content, const char* closeCommand);

protected:
    UtilityToolHeader* const header;
    Subscriptions subscriptions;
};
