#pragma once

#include "app/Subject.h"

#include <QWidget>

/// The editor's page of film presets.
class PresetsPanel final : public QWidget {
    Q_OBJECT

public:
    explicit PresetsPanel(QWidget* parent = nullptr);

private:
    Subscriptions m_subscriptions;
};
