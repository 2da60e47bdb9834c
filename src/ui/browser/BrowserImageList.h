#pragma once

#include "ui/kit/BaseListView.h"

/// The thumbnails of the folder or project that the browser lists.
class BrowserImageList : public BaseListView {
    Q_OBJECT

public:
    explicit BrowserImageList(QWidget* parent = nullptr);

protected:
    BaseListItem* itemFor(const std::string& key, BaseListItem* unused) override;
    bool isSelected(int index) const override;
    void setSelection(const std::vector<int>& indices) override;
    void onItemDoubleClicked(int index) override;

private:
    void bindKeys();
    void showListing();
    /// As the settings of the grid are now.
    void makeTilesAnew();
    /// An empty key stands for the selected ones.
    void reloadItem(const std::string& key);

    /// The only one that is selected, if there is one.
    std::string m_selectedKey;
};
