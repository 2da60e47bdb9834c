#pragma once

#include "app/Subject.h"
#include "ui/Controls.h"

#include <QLabel>
#include <QMouseEvent>
#include <QVBoxLayout>
#include <functional>
#include <set>
#include <string>
#include <vector>

/// One folder in the tree, which moves the entry from folder to folder.
class DirTreeEntry : public QWidget {
    Q_OBJECT

public:
    struct Folder {
        std::string path;
        std::string name;
        int depth = 0;
        bool open = false;
        bool hasSubfolders = false;
    };

    DirTreeEntry();

    const Folder& folder() const { return m_folder; }
    void setFolder(const Folder& folder);
    void setSelected(bool selected);

Q_SIGNALS:
    void chosen(const std::string& path);
    void toggled(const std::string& path);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    Folder m_folder;
    QLabel* const m_opener;
    QLabel* const m_name;
};

/// The folders of all volumes. The browser lists the images of the chosen one.
class DirTreeView : public QWidget {
    Q_OBJECT

public:
    explicit DirTreeView(QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;

private:
    using IsOpen = std::function<bool(const std::string& path)>;

    void choose(const std::string& path);
    void toggle(const std::string& path);
    /// Reads the disk anew and opens the current folder and those above it, besides those that were open.
    void rebuild();
    void showFolders(const IsOpen& isOpen);
    void showChosen();

    std::set<std::string> m_open;
    std::string m_chosen;
    ScrollArea* const m_scrollArea;
    QVBoxLayout* const m_rows;
    std::vector<DirTreeEntry*> m_entries;
    Subscriptions m_subscriptions;
};
