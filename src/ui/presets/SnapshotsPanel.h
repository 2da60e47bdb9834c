#pragma once

#include <QWidget>

/// The editor's page of snapshots.
class SnapshotsPanel final : public QWidget {
    Q_OBJECT

public:
    explicit SnapshotsPanel(QWidget* parent = nullptr);
};
