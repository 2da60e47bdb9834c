#pragma once

#include "ui/kit/BaseListView.h"

struct ProjectListItem;

class ProjectItem : public BaseListItem {
    Q_OBJECT

public:
    ProjectItem(QSize size, const ProjectListItem& project);

    std::string key() const override { return m_id; }
    bool shows(const ProjectListItem& project) const;

protected:
    void showContextMenu(QContextMenuEvent* event) override;

private:
    const std::string m_id;
    const std::string m_name;
    const int m_imageCount;
};

/// The user's projects. The browser lists the images of the one selected.
class ProjectListView : public BaseListView {
    Q_OBJECT

public:
    explicit ProjectListView(QWidget* parent = nullptr);

protected:
    void onItemClicked(int index) override;
    void onItemDoubleClicked(int index) override;
    void showEvent(QShowEvent* event) override;

private:
    void showProjects();
};
