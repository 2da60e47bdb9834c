#pragma once

#include "app/Subject.h"

#include <QWidget>
#include <string>
#include <vector>

class BaseListView;

/// One tile or row of a list.
class BaseListItem : public QWidget {
    Q_OBJECT

public:
    BaseListItem(QSize size, QWidget* parent = nullptr);

    /// What tells the item from the others of its list.
    virtual std::string key() const = 0;

    bool isSelected() const { return m_selected; }
    virtual void setSelected(bool selected);
    virtual void setItemSize(QSize size) { setFixedSize(size); }

    /// Marks the item as what an open context menu acts on.
    void setContextTarget(bool on);

Q_SIGNALS:
    void itemClicked(BaseListItem* item);
    void itemDoubleClicked(BaseListItem* item);

protected:
    virtual void showContextMenu(QContextMenuEvent*) {}

    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent*) override {}
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override { showContextMenu(event); }

    Subscriptions subscriptions;
    /// The widgets whose look follows the selection.
    std::vector<QWidget*> polishTargets{this};

private:
    bool m_selected = false;
    QWidget* m_contextTargetFrame = nullptr;
};

/// The list that the object lies in, or null.
BaseListView* parentListView(const QObject* object);
