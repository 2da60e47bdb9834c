#pragma once

#include "app/Subject.h"

#include <QWidget>

/// The middle of the editor: the canvas, or the crop editor while the image is being cropped.
class ClientPanel final : public QWidget {
    Q_OBJECT

public:
    explicit ClientPanel(QWidget* parent = nullptr);

private:
    Subscriptions m_subscriptions;
};
