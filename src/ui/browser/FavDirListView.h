#pragma once

#include "ui/kit/BaseListView.h"

class ScrollingLabel;

class FavDirItem : public BaseListItem {
    Q_OBJECT

public:
    FavDirItem(QSize size, const std::string& path);

    std::string key() const override { return m_path; }

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void showContextMenu(QContextMenuEvent* event) override;

private:
    const std::string m_path;
    ScrollingLabel* const m_pathLabel;
};

/// The user's favourite folders.
class FavDirListView : public BaseListView {
    Q_OBJECT

public:
    explicit FavDirListView(QWidget* parent = nullptr);

protected:
    void onItemClicked(int index) override;
};
