#include "ui/browser/DirTreeView.h"

#include "app/Files.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "catalog/FsWatchService.h"
#include "commands/MenuDefinitions.h"

#include <QContextMenuEvent>
#include <QMouseEvent>
#include <QTimer>
#include <algorithm>

namespace {
void setStyleProperty(QWidget* widget, const char* name, const QVariant& value) {
    if (widget->property(name) == value)
        return;
    widget->setProperty(name, value);
    repolish(widget);
}

bool liesBelow(const std::string& path, const std::string& folder) {
    return path.starts_with(folder.ends_with('/') ? folder : folder + '/');
}

/// The folder and all that are seen below it.
void collect(const DirTreeEntry::Folder& folder, const std::function<bool(const std::string&)>& isOpen,
             std::vector<DirTreeEntry::Folder>& folders) {
    const bool hiddenToo = uiState().browser.directory.hiddenFolders;
    const auto at = folders.size();
    folders.push_back(folder);
    folders[at].hasSubfolders = hasSubdirectories(folder.path, hiddenToo);
    folders[at].open = isOpen(folder.path);
    if (folders[at].open)
        for (const std::string& path : listSubdirectories(folder.path, hiddenToo))
            collect({.path = path, .name = fileNameOf(path), .depth = folder.depth + 1}, isOpen, folders);
}
} // namespace

DirTreeEntry::DirTreeEntry()
    : m_opener(new QLabel(this))
    , m_name(new QLabel(this)) {
    setAttribute(Qt::WA_StyledBackground);
    setFixedHeight(24);
    m_opener->setObjectName(QStringLiteral("DirectoryOpener"));
    m_name->setProperty("DirectoryTreeEntry", true);
    m_name->setTextFormat(Qt::PlainText);
}

void DirTreeEntry::setFolder(const Folder& folder) {
    m_folder = folder;
    m_name->setText(QString::fromStdString(folder.name));
    m_opener->move(10 * folder.depth + 8, 4);
    m_name->move(10 * folder.depth + 28, 0);
    setStyleProperty(m_opener, "isOpen",
                     !folder.hasSubfolders ? QStringLiteral("no_dirs")
                     : folder.open         ? QStringLiteral("open")
                                           : QStringLiteral("closed"));
}

void DirTreeEntry::setSelected(bool selected) {
    setStyleProperty(this, "isSelected", selected);
    setStyleProperty(m_name, "isSelected", selected);
}

void DirTreeEntry::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton)
        return;
    const std::string path = m_folder.path;
    if (m_opener->geometry().contains(event->position().toPoint())) {
        setStyleProperty(m_opener, "pressed", true);
        Q_EMIT toggled(path);
    }
    Q_EMIT chosen(path);
}

void DirTreeEntry::mouseReleaseEvent(QMouseEvent*) {
    setStyleProperty(m_opener, "pressed", false);
}

void DirTreeEntry::mouseDoubleClickEvent(QMouseEvent*) {
    Q_EMIT toggled(m_folder.path);
}

void DirTreeEntry::contextMenuEvent(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::dirTreeContextMenu(m_folder.path));
}

DirTreeView::DirTreeView(QWidget* parent)
    : QWidget(parent)
    , m_scrollArea(new ScrollArea)
    , m_rows(new QVBoxLayout) {
    setAttribute(Qt::WA_StyledBackground);
    setMinimumHeight(76);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(2, 2, 2, 2);
    layout->addWidget(m_scrollArea);
    auto* const list = new QWidget;
    for (QWidget* widget : {static_cast<QWidget*>(m_scrollArea), list})
        widget->setProperty("dirTreeContent", true);
    m_scrollArea->setFrameStyle(QFrame::NoFrame);
    m_scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_scrollArea->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_scrollArea->setWidgetResizable(true);
    m_scrollArea->setWidget(list);
    list->setLayout(m_rows);
    m_rows->setContentsMargins(0, 0, 0, 0);
    m_rows->setSpacing(0);
    m_rows->setAlignment(Qt::AlignTop);

    m_subscriptions += browserFoldersModel().rescanRequested.subscribe([this](int) { rebuild(); });
    m_subscriptions +=
        UIStateService::instance().follow([](const UIState& ui) { return ui.browser.directory.current; },
                                          [this](const std::string& path) {
                                              // A folder that was chosen here stands where the user has
                                              // clicked.
                                              if (path != m_chosen)
                                                  rebuild();
                                          });
}

void DirTreeView::choose(const std::string& path) {
    if (!isDirectory(path))
        return;
    m_chosen = path;
    showChosen();
    UIStateService::instance().change([&](UIState& ui) { ui.browser.directory.current = path; });
}

void DirTreeView::toggle(const std::string& path) {
    // What was open below it is forgotten.
    if (m_open.erase(path) > 0)
        std::erase_if(m_open, [&](const std::string& open) { return liesBelow(open, path); });
    else
        m_open.insert(path);
    showFolders([this](const std::string& folder) { return m_open.contains(folder); });
}

void DirTreeView::rebuild() {
    m_chosen = uiState().browser.directory.current;
    showFolders([this, open = m_open](const std::string& path) {
        return m_chosen == path || liesBelow(m_chosen, path) ||
               std::ranges::any_of(open, [&](const std::string& folder) { return folder.starts_with(path); });
    });
    // The rows have no places yet.
    QTimer::singleShot(20, this, &DirTreeView::showChosen);
}

void DirTreeView::showFolders(const IsOpen& isOpen) {
    const BrowserFoldersModel& model = browserFoldersModel();
    std::vector<DirTreeEntry::Folder> folders;
    for (const std::string& root : model.volumeRoots)
        collect({.path = root, .name = model.volumeName(root)}, isOpen, folders);

    while (m_entries.size() < folders.size()) {
        auto* const entry = m_entries.emplace_back(new DirTreeEntry);
        m_rows->addWidget(entry);
        connect(entry, &DirTreeEntry::chosen, this, &DirTreeView::choose);
        connect(entry, &DirTreeEntry::toggled, this, &DirTreeView::toggle);
    }
    m_open.clear();
    for (std::size_t i = 0; i < m_entries.size(); ++i) {
        m_entries[i]->setVisible(i < folders.size());
        m_entries[i]->setFolder(i < folders.size() ? folders[i] : DirTreeEntry::Folder());
        if (m_entries[i]->folder().open)
            m_open.insert(m_entries[i]->folder().path);
        m_entries[i]->setSelected(m_entries[i]->folder().path == m_chosen);
    }
    FsWatchService::instance()->setExtraPaths(m_open);
}

void DirTreeView::showChosen() {
    for (DirTreeEntry* entry : m_entries) {
        const bool chosen = !entry->isHidden() && entry->folder().path == m_chosen;
        entry->setSelected(chosen);
        if (chosen)
            m_scrollArea->ensureWidgetVisible(entry, 50, 50);
    }
}

void DirTreeView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    showChosen();
}
