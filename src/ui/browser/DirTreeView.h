#pragma once

#include "app/Mailbox.h"
#include "ui/kit/BaseListView.h"

#include <functional>
#include <set>

/// One folder in the tree.
class DirTreeEntry : public BaseListItem {
    Q_OBJECT

public:
    struct Folder {
        std::string path;
        std::string name;
        int depth = 0;
        bool open = false;
        bool hasSubfolders = false;
    };

    DirTreeEntry(QSize size, QWidget* parent);

    std::string key() const override { return m_folder.path; }
    void setFolder(const Folder& folder);

Q_SIGNALS:
    void openerClicked(const std::string& path);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void showContextMenu(QContextMenuEvent* event) override;

private:
    Folder m_folder;
    QLabel* const m_opener;
    QLabel* const m_name;
};

/// The folders of all volumes. The browser lists the images of the chosen one.
class DirTreeView : public BaseListView {
    Q_OBJECT

public:
    explicit DirTreeView(QWidget* parent = nullptr);

protected:
    BaseListItem* itemFor(const std::string& key, BaseListItem* unused) override;
    bool isSelected(int index) const override;
    void setSelection(const std::vector<int>& indices) override;
    void onItemDoubleClicked(int index) override;
    QSize computeItemSize() const override { return {width(), 24}; }
    void mousePressEvent(QMouseEvent*) override {}

private:
    /// Is asked on another thread: it must hold what it needs.
    using IsOpen = std::function<bool(const std::string& path)>;

    void toggle(const std::string& path);
    /// Reads the disk anew and opens the current folder and those above it, besides those that were open.
    void rebuild();
    /// Once they are read, which may take long on a slow disk or with many files in them.
    void showFolders(const IsOpen& isOpen);
    void takeFolders(std::vector<DirTreeEntry::Folder> folders);

    std::set<std::string> m_open;
    std::string m_chosen;
    bool m_mustReveal = false;                   ///< the chosen one, when it stands in the tree
    int m_reading = 0;                           ///< only the newest counts
    std::vector<DirTreeEntry::Folder> m_folders; ///< those that can be scrolled to, in order
    Mailbox m_mailbox;
};
