#pragma once

#include "ui/kit/BaseListView.h"

/// The snapshots of the open image, newest first. A click applies one.
class SnapshotList final : public BaseListView {
    Q_OBJECT

public:
    explicit SnapshotList(QWidget* parent = nullptr);

protected:
    void onItemClicked(int index) override;
    void showEvent(QShowEvent* event) override;

private:
    void refresh();
};
