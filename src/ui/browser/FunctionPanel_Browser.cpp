#include "ui/browser/FunctionPanel_Browser.h"

#include "app/UIStateService.h"
#include "ui/browser/DirTreeView.h"
#include "ui/browser/FavDirListView.h"
#include "ui/browser/FiltersTool.h"
#include "ui/browser/FolderListTool.h"
#include "ui/browser/ProjectListView.h"
#include "ui/browser/ProjectTool.h"

#include <QVBoxLayout>

namespace {
QVBoxLayout* makeColumn(QWidget* panel) {
    auto* const column = new QVBoxLayout(panel);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    return column;
}
} // namespace

FunctionPanel_Browser::FunctionPanel_Browser(QWidget* parent)
    : QWidget(parent) {
    setFixedWidth(250);
    auto* const folders = new DirBrowserPanel;
    auto* const projects = new ProjectPanel;
    QVBoxLayout* const column = makeColumn(this);
    column->addWidget(folders);
    column->addWidget(projects);
    m_subscriptions +=
        UIStateService::instance().follow([](const UIState& ui) { return ui.browser.panels.function; },
                                          [=, this](const std::string& page) {
                                              folders->setVisible(page == functionPage::folders);
                                              projects->setVisible(page == functionPage::projects);
                                              setVisible(!page.empty());
                                          });
}

DirBrowserPanel::DirBrowserPanel(QWidget* parent)
    : QWidget(parent) {
    QVBoxLayout* const column = makeColumn(this);
    auto* const all = new DirTreeView;
    auto* const favorites = new FavDirListView;
    column->addWidget(new FiltersTool(StylingCode::Top));
    column->addWidget(new FolderListTool(StylingCode::Bottom));
    column->addSpacing(3);
    column->addWidget(all, 1);
    column->addWidget(favorites, 1);
    column->addSpacing(3);
    m_subscriptions +=
        UIStateService::instance().follow([](const UIState& ui) { return ui.browser.directory.foldersMode; },
                                          [=](const std::string& mode) {
                                              all->setVisible(mode == foldersMode::all);
                                              favorites->setVisible(mode == foldersMode::favorites);
                                          });
}

ProjectPanel::ProjectPanel(QWidget* parent)
    : QWidget(parent) {
    QVBoxLayout* const column = makeColumn(this);
    column->addWidget(new FiltersTool(StylingCode::Single));
    column->addSpacing(3);
    column->addWidget(new ProjectTool(StylingCode::Single));
    column->addWidget(new ProjectListView, 1);
}
