/*
 * Shows the folders of all volumes as a flat list of indented rows. Opening, closing or rescanning
 * passes a rule for which folders are open to showFolders, which reads the disk on a worker and
 * posts the rows back to takeFolders. That replaces the rows, the set of open folders and the
 * watched paths together. Each reading has a number, and a result that is no longer the newest is
 * dropped. The chosen folder is shared with the UI state, and m_chosen tells a choice made here
 * from one made elsewhere.
 */
#include "ui/browser/DirTreeView.h"

#include "app/BackgroundWorkers.h"
#include "app/Files.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "catalog/FsWatchService.h"
#include "commands/MenuDefinitions.h"
#include "ui/kit/Controls.h"

#include <QContextMenuEvent>
#include <QMouseEvent>
#include <algorithm>

namespace {
void setStyleProperty(QWidget* widget, const char* name, const QVariant& value) {
    // Polishing again is costly, so an unchanged value ends here.
    if (widget->property(name) == value)
        return;
    widget->setProperty(name, value);
    repolish(widget);
}

bool liesBelow(const std::string& path, const std::string& folder) {
    // The slash keeps "/a/bc" from counting as below "/a/b", and a folder from counting as below
    // itself. A root such as "/" already ends with one.
    return path.starts_with(folder.ends_with('/') ? folder : folder + '/');
}

/// The folder and all that are seen below it.
void collect(const DirTreeEntry::Folder& folder, bool hiddenToo,
             const std::function<bool(const std::string&)>& isOpen,
             std::vector<DirTreeEntry::Folder>& folders) {
    // An index is kept and not a reference, because the recursion appends to the same vector and
    // may move its elements. Each folder is thus followed directly by what is seen below it.
    const auto at = folders.size();
    folders.push_back(folder);
    folders[at].hasSubfolders = hasSubdirectories(folder.path, hiddenToo);
    folders[at].open = isOpen(folder.path);
    if (folders[at].open)
        for (const std::string& path : listSubdirectories(folder.path, hiddenToo))
            collect({.path = path, .name = captionOf(path).toStdString(), .depth = folder.depth + 1},
                    hiddenToo, isOpen, folders);
}
} // namespace

DirTreeEntry::DirTreeEntry(QSize size, QWidget* parent)
    : BaseListItem(size, parent)
    , m_opener(new QLabel(this))
    , m_name(new QLabel(this)) {
    m_opener->setObjectName(QStringLiteral("DirectoryOpener"));
    m_name->setProperty("DirectoryTreeEntry", true);
    m_name->setTextFormat(Qt::PlainText);
    polishTargets.push_back(m_name);
}

void DirTreeEntry::setFolder(const Folder& folder) {
    m_folder = folder;
    m_name->setText(QString::fromStdString(folder.name));
    // Each level indents by 10 pixels: at depth 2 the opener stands at 28 and the name at 48.
    m_opener->move(10 * folder.depth + 8, 4);
    m_name->move(10 * folder.depth + 28, 0);
    setStyleProperty(m_opener, "isOpen",
                     !folder.hasSubfolders ? QStringLiteral("no_dirs")
                     : folder.open         ? QStringLiteral("open")
                                           : QStringLiteral("closed"));
}

void DirTreeEntry::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && m_opener->geometry().contains(event->position().toPoint())) {
        setStyleProperty(m_opener, "pressed", true);
        Q_EMIT openerClicked(key());
    }
    BaseListItem::mousePressEvent(event);
}

void DirTreeEntry::mouseReleaseEvent(QMouseEvent*) {
    setStyleProperty(m_opener, "pressed", false);
}

void DirTreeEntry::showContextMenu(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::dirTreeContextMenu(key()));
}

DirTreeView::DirTreeView(QWidget* parent)
    : BaseListView(ScrollDirection::Vertical, parent) {
    setMinimumHeight(76);
    itemSize = {250, 24};
    adaptiveItemSize = true;
    subscriptions += browserFoldersModel().rescanRequested.subscribe([this](int) { rebuild(); });
    subscriptions +=
        UIStateService::instance().follow([](const UIState& ui) { return ui.browser.directory.current; },
                                          [this](const std::string& path) {
                                              // A folder that was chosen here stands where the user has
                                              // clicked.
                                              if (path == m_chosen)
                                                  return;
                                              // The choice came from elsewhere, so its row may be
                                              // out of sight. The flag waits until the folders
                                              // have been read.
                                              m_mustReveal = true;
                                              rebuild();
                                          });
}

void DirTreeView::toggle(const std::string& path) {
    // What was open below it is forgotten.
    if (m_open.erase(path) > 0)
        std::erase_if(m_open, [&](const std::string& open) { return liesBelow(open, path); });
    else
        m_open.insert(path);
    // The rule gets a copy of the set, since it is asked on a worker while m_open may change here.
    showFolders([open = m_open](const std::string& folder) { return open.contains(folder); });
}

void DirTreeView::rebuild() {
    m_chosen = uiState().browser.directory.current;
    showFolders([chosen = m_chosen, open = m_open](const std::string& path) {
        // Opens the chosen folder and those above it, so that its row exists.
        return chosen == path || liesBelow(chosen, path) ||
               std::ranges::any_of(open, [&](const std::string& folder) { return folder.starts_with(path); });
    });
    // They stay open if the user opens another one before they are read.
    for (std::string path = m_chosen; !path.empty() && m_open.insert(path).second;)
        path = parentDirOf(path);
}

void DirTreeView::showFolders(const IsOpen& isOpen) {
    const BrowserFoldersModel& model = browserFoldersModel();
    std::vector<DirTreeEntry::Folder> roots;
    for (const std::string& root : model.volumeRoots)
        roots.push_back({.path = root, .name = model.volumeName(root)});
    // All that the worker reads is captured by value. The members are touched only in the posted
    // function, which compares the numbers: if reading 6 starts before 5 is done, the result of 5
    // is ignored.
    const auto read = [this, reading = ++m_reading, roots, isOpen, owner = m_mailbox.address(),
                       hiddenToo = uiState().browser.directory.hiddenFolders] {
        std::vector<DirTreeEntry::Folder> folders;
        for (const DirTreeEntry::Folder& root : roots)
            collect(root, hiddenToo, isOpen, folders);
        owner.post([this, reading, folders] {
            if (reading == m_reading)
                takeFolders(folders);
        });
    };
    try {
        // Starting a thread can fail when the system has none left. The folders are then read
        // right here, and the caller waits.
        BackgroundWorkers::instance().start(read);
    } catch (const std::system_error&) {
        read();
    }
}

void DirTreeView::takeFolders(std::vector<DirTreeEntry::Folder> folders) {
    // The rows come before the keys, because itemFor uses a key's index to find its folder. Both
    // lists must keep the same order.
    m_folders = std::move(folders);
    std::vector<std::string> paths;
    std::ranges::transform(m_folders, std::back_inserter(paths), &DirTreeEntry::Folder::path);
    setKeysAround(paths);

    // The set is filled anew from what was read, so folders that have vanished drop out of it.
    m_open.clear();
    for (std::size_t i = 0; i < m_folders.size(); ++i) {
        if (m_folders[i].open)
            m_open.insert(m_folders[i].path);
        // Rows without an entry at the moment are null. The others may show an outdated opener or
        // name and are refreshed.
        if (items[i])
            static_cast<DirTreeEntry*>(items[i])->setFolder(m_folders[i]);
    }
    FsWatchService::instance()->setExtraPaths(m_open);
    // The flag is cleared with its use, so that opening a folder later doesn't scroll the tree.
    if (std::exchange(m_mustReveal, false))
        centreSelected(); // its folders are what one looks for next
}

BaseListItem* DirTreeView::itemFor(const std::string& key, BaseListItem* unused) {
    // An unused entry is moved to the new folder. It was connected when it was made, and
    // connecting it again would toggle twice for one click.
    auto* entry = static_cast<DirTreeEntry*>(unused);
    if (!entry) {
        entry = new DirTreeEntry(itemSize, itemParent);
        connect(entry, &DirTreeEntry::openerClicked, this, &DirTreeView::toggle);
    }
    entry->setFolder(m_folders[static_cast<std::size_t>(findIndex(key))]);
    return entry;
}

bool DirTreeView::isSelected(int index) const {
    return keys[static_cast<std::size_t>(index)] == m_chosen;
}

void DirTreeView::setSelection(const std::vector<int>& indices) {
    const std::string path = indices.empty() ? std::string() : keys[static_cast<std::size_t>(indices[0])];
    // A folder may have been removed since the tree was read; the choice then stays as it was.
    if (!isDirectory(path))
        return;
    // Must be set before the state changes: the subscription in the constructor then finds its own
    // choice and neither rebuilds nor scrolls.
    m_chosen = path;
    showSelection();
    UIStateService::instance().change([&](UIState& ui) { ui.browser.directory.current = path; });
}

void DirTreeView::onItemDoubleClicked(int index) {
    toggle(keys[static_cast<std::size_t>(index)]);
}
