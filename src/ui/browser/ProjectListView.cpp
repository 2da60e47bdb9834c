#include "ui/browser/ProjectListView.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "commands/CommandManager.h"
#include "commands/MenuDefinitions.h"

#include <QContextMenuEvent>
#include <QLabel>
#include <QVBoxLayout>
#include <algorithm>

namespace {
QString describeCount(int images) {
    if (images == 0)
        return ProjectItem::tr("Empty project");
    return (images == 1 ? ProjectItem::tr("%1 Image") : ProjectItem::tr("%1 Images")).arg(images);
}
} // namespace

ProjectItem::ProjectItem(QSize size, const ProjectListItem& project)
    : BaseListItem(size)
    , m_id(project.id)
    , m_name(project.name)
    , m_imageCount(project.entry_count) {
    auto* const layout = new QVBoxLayout(this);
    const auto addLabel = [&](const char* styleProperty, const QString& text) {
        auto* const label = new QLabel(text);
        label->setTextFormat(Qt::PlainText);
        label->setProperty(styleProperty, true);
        layout->addWidget(label);
        polishTargets.push_back(label);
    };
    addLabel("list_item_primary_bigger", QString::fromStdString(project.name));
    addLabel("list_item_secondary", describeCount(project.entry_count));
}

bool ProjectItem::shows(const ProjectListItem& project) const {
    return m_id == project.id && m_name == project.name && m_imageCount == project.entry_count;
}

void ProjectItem::showContextMenu(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::projectItemContextMenu(m_id), {this});
}

ProjectListView::ProjectListView(QWidget* parent)
    : BaseListView(ScrollDirection::Vertical, parent) {
    setObjectName(QStringLiteral("ProjectListView"));
    itemSize = {250, 56};
    spacing = {0, 2};
    setMinimumHeight(2 * (itemSize + spacing).height());
    subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState&) { showProjects(); });
}

void ProjectListView::showEvent(QShowEvent* event) {
    showProjects();
    BaseListView::showEvent(event);
}

void ProjectListView::showProjects() {
    if (!isVisible())
        return;
    const std::vector<ProjectListItem> projects = catalogInstance().listProjects();
    const auto isShown = [](const BaseListItem* item, const ProjectListItem& project) {
        return static_cast<const ProjectItem*>(item)->shows(project);
    };
    if (!std::ranges::equal(items, projects, isShown)) {
        std::vector<BaseListItem*> made;
        for (const ProjectListItem& project : projects)
            made.push_back(new ProjectItem(itemSize, project));
        setItems(made);
    }
    const std::string& selected = uiState().browser.projects.selectedId;
    const BaseListItem* const shown = selectedItem();
    if ((shown ? shown->key() : "") != selected)
        selectOnly(findIndex(selected));
}

void ProjectListView::onItemClicked(int index) {
    UIStateService::instance().change(
        [&](UIState& ui) { ui.browser.projects.selectedId = keys[static_cast<std::size_t>(index)]; });
}

void ProjectListView::onItemDoubleClicked(int index) {
    CommandManager::instance().execute(ck::browser::tools::EditProject,
                                       {.project = keys[static_cast<std::size_t>(index)]});
}
